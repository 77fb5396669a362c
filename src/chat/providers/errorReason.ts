import { fieldsOf, listOf, textOf } from '../../../common/jsonObject';

/** What a provider says about a failure, whichever of the usual shapes its answer or event has; empty without a word. */
export function errorReason(answer: unknown): string {
  if (typeof answer === 'string') return answer.trim();
  const { error, message, detail, msg, base_resp } = fieldsOf(answer);
  for (const part of [...listOf(answer), error, message, detail, msg]) {
    const reason = part ? errorReason(part) : '';
    if (reason) return reason;
  }
  // MiniMax reports its failures beside a reply without content, and also that all went well.
  const { status_code, status_msg } = fieldsOf(base_resp);
  return status_code ? textOf(status_msg) : '';
}
