import { type Call, sendJson } from './http';
import type { ReplyStep } from './replyScript';

interface PlannedAnswer {
  status: number;
  body: unknown;
}

export const ok = (data: unknown): PlannedAnswer => ({ status: 200, body: { success: true, data } });
export const fail = (status: number, code: string, message: string = code): PlannedAnswer => ({
  status,
  body: { success: false, error: { code, message } },
});

/** The replies and faults that a test has scripted. They have priority over what the cloud would reply on its own. */
export function createCloudScript() {
  const replies: { steps: ReplyStep[]; model?: string }[] = [];
  const planned: { route: string; answer: PlannedAnswer; email?: string }[] = [];

  /** Returns whether the script has handled the request. */
  function answers({ request, response, url }: Call, emailOf: () => string | undefined): boolean {
    const route = `${request.method} ${url.pathname}`;
    const index = planned.findIndex((plan) => plan.route === route && (!plan.email || plan.email === emailOf()));
    const [plan] = index < 0 ? [] : planned.splice(index, 1);
    if (!plan) return false;
    request.resume();
    sendJson(response, plan.answer.status, plan.answer.body);
    return true;
  }

  return {
    takeReply(model: string): ReplyStep[] | undefined {
      const index = replies.findIndex((reply) => !reply.model || reply.model === model);
      return index < 0 ? undefined : replies.splice(index, 1)[0]?.steps;
    },

    answers,

    commands: {
      /**
       * Scripts the next reply that has no script yet. With `model`, the next one of that model, because several models
       * may reply at once.
       */
      reply(steps: ReplyStep[], model?: string) {
        replies.push({ steps, model });
      },

      /** Scripts a single response for a route, such as "GET /v1/models". After that, the route works as before. */
      once(route: string, answer: PlannedAnswer, email?: string) {
        planned.push({ route, answer, email });
      },

      resyncOnce(email?: string) {
        const answer = ok({ items: [], has_more: false, resync_required: true });
        planned.push({ route: 'GET /v1/sync/pull', answer, email });
      },
    },
  };
}
