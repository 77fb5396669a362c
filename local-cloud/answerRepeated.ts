import { type AccountRoute, textOf } from './http';

const MAX_KEPT_ANSWERS = 100;

/**
 * Idempotency: browsers repeat a request by themselves if a connection closes before the response. These routes carry
 * out requests with the same idempotency key only once, and return the first response again.
 */
export function answerRepeated(routes: Record<string, AccountRoute>): Record<string, AccountRoute> {
  const answers = new Map<string, unknown>();
  const answer = (route: AccountRoute): AccountRoute => {
    return (call) => {
      const sentKey = textOf(call.request.headers['idempotency-key']);
      const key = `${call.account.id} ${sentKey}`;
      if (answers.has(key)) return answers.get(key);
      const result = route(call);
      if (!sentKey) return result;
      answers.set(key, result);
      const [oldest = ''] = answers.keys();
      if (answers.size > MAX_KEPT_ANSWERS) answers.delete(oldest);
      return result;
    };
  };
  return Object.fromEntries(Object.entries(routes).map(([name, route]) => [name, answer(route)]));
}
