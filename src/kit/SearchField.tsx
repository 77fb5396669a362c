/*
 * Draws a text field whose value belongs to the parent: typing and clearing both go through
 * `onChange`, and the clear button exists only while the value isn't empty.
 */
import type { ComponentProps } from 'react';
import { t } from '../i18n/translate';
import { ButtonPlace } from './ButtonPlace';
import { AppIcon } from './icons/AppIcon';

/**
 * `value` and `onChange` are replaced by versions that deal in plain strings, and `type` is fixed
 * by the component.
 */
interface SearchFieldProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type'> {
  value: string;
  onChange: (next: string) => void;
  /** Also the accessible name unless `aria-label` gives another. */
  placeholder: string;
  /**
   * Accessible name of the clear button, in place of the general translated one.
   */
  clearLabel?: string;
}

/** A search field with a button that clears it. `className` is set on the frame around it. */
export function SearchField({ value, onChange, placeholder, clearLabel, className, ...inputProps }: SearchFieldProps) {
  // Order matters in the input: `spellCheck` and `aria-label` come before the caller's props and
  // can be overridden, while those after them can't.
  return (
    <div className={className ? `qv-search ${className}` : 'qv-search'}>
      <AppIcon name="search" size={15} />
      <input
        spellCheck={false}
        aria-label={placeholder}
        {...inputProps}
        type="text"
        placeholder={placeholder}
        value={value}
        onChange={(event) => onChange(event.target.value)}
      />
      <ButtonPlace>
        {value !== '' && (
          <button
            type="button"
            className="qv-icon-button qv-icon-button--small"
            aria-label={clearLabel ?? t('common.clear')}
            onClick={(event) => {
              onChange('');
              // The button disappears once the value is empty, so the focus is moved to the input
              // instead of being lost.
              event.currentTarget.closest('.qv-search')?.querySelector('input')?.focus();
            }}
          >
            <AppIcon name="close" size={13} />
          </button>
        )}
      </ButtonPlace>
    </div>
  );
}
