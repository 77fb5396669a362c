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

/** What a test has planned to happen, before the cloud answers by itself. */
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

    /** Whether the script has taken care of the request. */
    answers(call: Call, emailOf: () => string | undefined): boolean {
      const neighbour = neighbours.get(call.url.pathname.split('/')[1] ?? '');
      if (neighbour) forward(call, neighbour);
      return neighbour !== undefined || answerPlanned(call, emailOf);
    },

    commands: {
      /** Scripts the next reply that nobody has scripted yet, or the next one of that model: several may answer at once. */
      reply(steps: ReplyStep[], model?: string) {
        replies.push({ steps, model });
      },

      /** One answer for one route ("GET /v1/models"), then everything is as before. */
      once(route: string, answer: PlannedAnswer, email?: string) {
        planned.push({ route, answer, email });
      },

      resyncOnce(email?: string) {
        const answer = ok({ items: [], has_more: false, resync_required: true });
        planned.push({ route: 'GET /v1/sync/pull', answer, email });
      },

      /**
       * Lets another server on loopback answer below "/name/". The app's content policy allows plain HTTP to the cloud
       * alone, so a test reaches its scripted model provider this way.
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
    // Also when the other server breaks off.
    pipeline(answered, response, () => {});
  });
  forwarded.on('error', () => response.destroy());
  request.pipe(forwarded);
}
