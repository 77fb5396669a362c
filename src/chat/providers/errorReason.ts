import { fieldsOf, listOf, textOf } from '../../../common/jsonObject';

/** Returns the provider's error message from a response or event in any of the usual formats, or an empty string. */
export function errorReason(answer: unknown): string {
  if (typeof answer === 'string') return answer.trim();
  const { error, message, detail, msg, base_resp } = fieldsOf(answer);
  for (const part of [...listOf(answer), error, message, detail, msg]) {
    const reason = part ? errorReason(part) : '';
    if (reason) return reason;
  }
  // MiniMax adds `base_resp` to every response. Its status code is 0 if there was no error.
  const { status_code, status_msg } = fieldsOf(base_resp);
  return status_code ? textOf(status_msg) : '';
}
