/*
 * Renders one form for signing in and for registering, checks its fields and sends them to the
 * account service. The inputs are uncontrolled, so their text lives in the DOM and is read on
 * submit. Requests go through `run`, which clears old messages, reports the busy state and catches
 * what is thrown, while refusals returned by the service go through `explain`. Errors, notices and
 * the signed-in user are handed to the parent through callbacks.
 */
import { type FormEvent, useEffect, useRef, useState } from 'react';
import { type AuthError, authService } from '../../foundation/account/authService';
import type { ServerUserProfile } from '../../foundation/account/userProfile';
import { useLocale } from '../../i18n/localeStore';
import type { LabelKey } from '../../i18n/translate';
import { Button } from '../../kit/Button';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import { explainStorageFailure } from './explainStorageFailure';
import './EmailForm.css';

export type LoginMode = 'signin' | 'register';

const MIN_PASSWORD_LENGTH = 8;
/** The most frequent errors. The server's own messages are only in English. */
const KNOWN_ERRORS = new Map<string, LabelKey>([
  ['NETWORK_ERROR', 'auth.email.error_network'],
  ['invalid_credentials', 'auth.email.error_credentials'],
  ['user_already_exists', 'auth.email.error_registered'],
]);

interface EmailFormProps {
  mode: LoginMode;
  /** A closed form keeps what the user has typed. */
  isOpen: boolean;
  /**
   * Disables all fields and buttons, whereas `isSubmitting` only marks the submit button as busy.
   */
  isBusy: boolean;
  isSubmitting: boolean;
  onSubmittingChange(isSubmitting: boolean): void;
  onSignedIn(user: ServerUserProfile): void;
  /** The account exists, but its address must be confirmed before the first sign-in. */
  onConfirmationNeeded(): void;
  setError(message: string | null): void;
  setNotice(message: string | null): void;
}

export function EmailForm({
  mode,
  isOpen,
  isBusy,
  isSubmitting,
  onSubmittingChange,
  onSignedIn,
  onConfirmationNeeded,
  setError,
  setNotice,
}: EmailFormProps) {
  const { t } = useLocale();
  const isRegistering = mode === 'register';
  const [isPasswordVisible, setIsPasswordVisible] = useState(false);
  // Both modes use the same inputs, so a change of mode keeps the typed address and password.
  const nameField = useRef<HTMLInputElement>(null);
  const emailField = useRef<HTMLInputElement>(null);
  const passwordField = useRef<HTMLInputElement>(null);

  useEffect(() => {
    // Runs on opening and also when the mode changes in an open form, because the first visible
    // field is then a different one.
    if (isOpen) (isRegistering ? nameField : emailField).current?.focus();
  }, [isOpen, isRegistering]);

  function explain({ code, message }: AuthError) {
    const known = KNOWN_ERRORS.get(code);
    // Goes from the specific to the general: a translated text for a known code, then advice on a
    // storage failure, then the message as received.
    setError(known ? t(known) : (explainStorageFailure(message) ?? message));
  }

  // The action must handle a result that isn't `ok` by itself, since only exceptions reach the
  // catch below. The returned promise doesn't reject when the action fails, so callers needn't
  // await it.
  async function run(action: () => Promise<void>) {
    setError(null);
    setNotice(null);
    onSubmittingChange(true);
    try {
      await action();
    } catch (error) {
      setError(explainStorageFailure(error) ?? t('auth.email.error_generic'));
    }
    // Reached after success and failure alike, so the form doesn't stay busy.
    onSubmittingChange(false);
  }

  /**
   * Returns the first fault and its field. Replaces the browser's own validation, whose messages are in the system's
   * language.
   */
  function findFault(): [fault: string, field: HTMLInputElement | null] | null {
    // Tested only when registering, because the name field is hidden otherwise and the user
    // couldn't fill it in. A name of spaces counts as empty.
    if (isRegistering && !nameField.current?.value.trim()) return [t('auth.email.error_name'), nameField.current];
    // `noValidate` on the form turns off only the browser's check on submit. `checkValidity` still
    // applies `required` and `type="email"`, so an empty address fails too.
    if (!emailField.current?.checkValidity()) return [t('auth.email.error_email'), emailField.current];
    const { length = 0 } = passwordField.current?.value ?? '';
    // Applies to both modes: 7 characters are refused, 8 pass.
    return length < MIN_PASSWORD_LENGTH ? [t('auth.email.error_password'), passwordField.current] : null;
  }

  function submitEmailForm(event: FormEvent<HTMLFormElement>) {
    event.preventDefault();
    const fault = findFault();
    if (fault) {
      setNotice(null);
      setError(fault[0]);
      fault[1]?.focus();
      return;
    }
    // Has to be read before `run` starts. Fields in a disabled fieldset are left out of
    // `FormData`, and `currentTarget` is valid only while the event is handled.
    const fields = new FormData(event.currentTarget);
    const text = (name: string) => String(fields.get(name) ?? '');
    // The password isn't trimmed, because spaces may belong to it.
    const [name, email, password] = [text('name').trim(), text('email').trim(), text('password')];

    run(async () => {
      if (!isRegistering) {
        const result = await authService.login(email, password);
        return result.ok ? onSignedIn(result.data.user) : explain(result.error);
      }
      // An unticked checkbox has no entry in `FormData`, so `has` gives the user's choice as a
      // boolean.
      const result = await authService.register(email, password, name, undefined, fields.has('news'));
      if (!result.ok) return explain(result.error);
      const { needsEmailConfirmation, user } = result.data;
      // Without a user there is nobody to sign in, so that case also leads to the confirmation.
      if (user && !needsEmailConfirmation) return onSignedIn(user);
      onConfirmationNeeded();
      // Set after the callback, so that nothing the parent does to the notice there can remove
      // this one.
      setNotice(t('auth.email.confirm_sent'));
    });
  }

  function requestPasswordResetFromForm() {
    const { current: field } = emailField;
    if (!field?.checkValidity()) {
      // An empty field only gets the focus. The error is for an address that was typed but isn't
      // valid.
      if (field?.value) setError(t('auth.email.error_email'));
      return field?.focus();
    }
    const email = field.value.trim();
    run(async () => {
      const result = await authService.requestPasswordReset(email);
      if (result.ok) setNotice(t('auth.login.reset_sent'));
      else explain(result.error);
    });
  }

  return (
    <form noValidate hidden={!isOpen} onSubmit={submitEmailForm}>
      <fieldset disabled={isBusy} className="qv-email-form">
        <label hidden={!isRegistering}>
          <span className="qv-field-label">{t('auth.email.name_placeholder')}</span>
          <input ref={nameField} name="name" autoComplete="name" className="qv-field qv-field--large" />
        </label>
        <label>
          <span className="qv-field-label">{t('auth.email.email_placeholder')}</span>
          <input
            ref={emailField}
            name="email"
            type="email"
            required
            autoComplete="email"
            placeholder="name@example.com"
            className="qv-field qv-field--large"
          />
        </label>
        <div className="qv-email-form-password">
          <label>
            <span className="qv-field-label">{t('auth.email.password_placeholder')}</span>
            <input
              ref={passwordField}
              name="password"
              type={isPasswordVisible ? 'text' : 'password'}
              required
              // The browser saves the texts of fields on the disk, except of passwords and of fields with "off".
              autoComplete={isPasswordVisible ? 'off' : isRegistering ? 'new-password' : 'current-password'}
              placeholder="••••••••"
              className="qv-field qv-field--large"
            />
          </label>
          <TooltipIconButton
            label={t(isPasswordVisible ? 'auth.login.hide_password' : 'auth.login.show_password')}
            icon={isPasswordVisible ? 'eyeOff' : 'eye'}
            onClick={() => setIsPasswordVisible(!isPasswordVisible)}
          />
          {!isRegistering && (
            <button type="button" className="qv-link" onClick={requestPasswordResetFromForm}>
              {t('auth.login.forgot')}
            </button>
          )}
        </div>
        <label hidden={!isRegistering} className="qv-email-form-news">
          <input type="checkbox" name="news" className="qv-checkbox" />
          {t('auth.email.marketing_opt_in')}
        </label>
        <Button type="submit" variant="ink" size="large" busy={isSubmitting}>
          {t(isRegistering ? 'auth.email.create_account' : 'auth.email.sign_in')}
        </Button>
      </fieldset>
    </form>
  );
}
