import { request as requestFrom } from 'node:http';
import { pipeline } from 'node:stream';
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
  const neighbours = new Map<string, string>();

  function answerPlanned({ request, response, url }: Call, emailOf: () => string | undefined): boolean {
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

    /** Returns whether the script has handled the request. */
    answers(call: Call, emailOf: () => string | undefined): boolean {
      const neighbour = neighbours.get(call.url.pathname.split('/')[1] ?? '');
      if (neighbour) forward(call, neighbour);
      return neighbour !== undefined || answerPlanned(call, emailOf);
    },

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

      /**
       * Forwards requests below "/name/" to another server on loopback. The app's content policy allows plain HTTP only
       * to the cloud, so a test reaches its scripted model provider this way.
       */
      addNeighbour(name: string, url: string) {
        neighbours.set(name, url);
      },
    },
  };
}

function forward({ request, response }: Call, origin: string): void {
  const { method, headers, url: path = '' } = request;
  const forwarded = requestFrom(new URL(path, origin), { method, headers }, (answered) => {
    response.writeHead(answered.statusCode ?? 502, answered.headers);
    // Also ends the response if the other server breaks off.
    pipeline(answered, response, () => {});
  });
  forwarded.on('error', () => response.destroy());
  request.pipe(forwarded);
}
