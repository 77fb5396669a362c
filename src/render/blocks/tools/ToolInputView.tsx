/*
 * Renders the arguments of a tool call. The JSON text is parsed, `describeToolInput` picks one of
 * three forms from the category and the parsed value, and the matching branch draws a command with
 * chips, a list of rows, or raw text. The unparsed text is kept for the raw form.
 */
import { fieldsOf, parseJson } from '../../../../common/jsonObject';
import { useLocale } from '../../../i18n/localeStore';
import { describeToolInput } from './describeToolInput';
import './ToolInputView.css';

/**
 * Counted in UTF-16 units, as `slice` does. It applies to raw text only; the address of a
 * `web_fetch` call is shown uncut.
 */
const RAW_INPUT_LIMIT = 200;

interface ToolInputViewProps {
  category: string;
  /** The arguments of the call as JSON text. */
  input: string;
}

export function ToolInputView({ category, input }: ToolInputViewProps) {
  const { t } = useLocale();
  const value = parseJson(input);
  const presentation = describeToolInput(category, value);

  return (
    <div className="qv-tool-input selectable">
      {presentation.type === 'shell' && (
        <>
          <div className="qv-tool-command">
            <span>$ </span>
            {presentation.command}
          </div>
          <div className="qv-tool-chips">
            {presentation.cwd && (
              <span>
                {t('tool_input.folder')} <code>{presentation.cwd}</code>
              </span>
            )}
            {presentation.timeoutMs ? (
              <span>
                {t('tool_input.timeout')} <code>{Math.round(presentation.timeoutMs / 1000)}s</code>
              </span>
            ) : null}
          </div>
        </>
      )}
      {presentation.type === 'rows' && (
        <dl>
          {presentation.rows.map(({ label, value, mono }) => (
            <div key={label}>
              <dt>{label}</dt>
              <dd className={mono ? 'is-mono' : undefined}>{value}</dd>
            </div>
          ))}
        </dl>
      )}
      {presentation.type === 'raw' && (
        <div className={category === 'web_fetch' ? 'qv-tool-address' : 'qv-tool-raw'}>
          {category === 'web_fetch' ? addressOf(value, input) : input.slice(0, RAW_INPUT_LIMIT)}
        </div>
      )}
    </div>
  );
}

/**
 * Takes the first field that is a string, in the order listed: `{ href: 'b', endpoint: 'c' }`
 * gives 'b'. Without one, the whole input text is returned.
 */
function addressOf(value: unknown, input: string): string {
  const { url, href, endpoint } = fieldsOf(value);
  return [url, href, endpoint].find((address) => typeof address === 'string') ?? input;
}
