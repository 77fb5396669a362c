import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { findRefusal, PROVIDER_SERVICES, type ServiceId } from './providerServices.testing';

/** One step of a reply: an event to send, text to send as it is, a pause in milliseconds, or the end of the connection. */
type ProviderStep = Record<string, unknown> | string | number | typeof CUT;

/** Destroys the socket: the network failed in the middle of the reply. */
export const CUT = Symbol('cut');

interface ReceivedRequest {
  method: string;
  path: string;
  headers: IncomingMessage['headers'];
  body: Record<string, unknown>;
}

// Events of the chat-completions protocol. Those of the Responses protocol are written out in the scripts.
const delta = (fields: Record<string, unknown>) => ({ choices: [{ index: 0, delta: fields, finish_reason: null }] });
export const text = (content: string) => delta({ content });
export const think = (reasoning: string) => delta({ reasoning_content: reasoning });
export const toolCall = (name: string, toolArguments: unknown, index = 0) =>
  delta({
    tool_calls: [{ index, id: `call_${index}`, function: { name, arguments: JSON.stringify(toolArguments) } }],
  });
export const usage = (promptTokens: number, completionTokens: number) => ({
  choices: [],
  usage: { prompt_tokens: promptTokens, completion_tokens: completionTokens },
});

export type ProviderServer = Awaited<ReturnType<typeof startProviderServer>>;

/**
 * A model provider on loopback. It answers with what a test has scripted, in that order, and keeps every request. What
 * nobody scripted is answered politely: a list of one model, or a greeting. Under `urlOf` a service it is as strict as
 * that service, and refuses before any script.
 */
export async function startProviderServer({ port = 0 } = {}) {
  const requests: ReceivedRequest[] = [];
  const answers: ((response: ServerResponse) => unknown)[] = [];

  const server = createServer(async (request, response) => {
    const { method = '', url: path = '', headers } = request;
    const service = PROVIDER_SERVICES[/^\/as-(\w+)/.exec(path)?.[1] as ServiceId];
    if (service?.refusesPages && (method === 'OPTIONS' || headers.origin)) return sendJson(response, 404, {});
    response.setHeader('Access-Control-Allow-Origin', '*');
    response.setHeader('Access-Control-Allow-Headers', headers['access-control-request-headers'] ?? '');
    if (method === 'OPTIONS') return response.end();

    const content = await readText(request);
    const body = content ? JSON.parse(content) : {};
    requests.push({ method, path, headers, body });
    const refusal = service && path.endsWith('/chat/completions') && findRefusal(service, body);
    if (refusal) return sendJson(response, 422, service.describe(refusal));
    const answer = answers.shift();
    if (answer) return answer(response);
    if (method === 'POST' && !body.stream)
      return sendJson(response, 200, { choices: [{ message: { content: 'Hi' } }] });
    if (method === 'GET') return sendJson(response, 200, { data: [{ id: 'scripted-model' }] });
    const isResponsesApi = path.endsWith('/responses');
    await play(response, [isResponsesApi ? { type: 'response.output_text.delta', delta: 'Hello.' } : text('Hello.')]);
  });
  await new Promise<void>((resolve) => server.listen(port, '127.0.0.1', resolve));

  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  return {
    /** The base URL to configure a provider with. */
    url: `${origin}/v1`,
    urlOf: (service: ServiceId) => `${origin}/as-${service}${PROVIDER_SERVICES[service].path}`,
    requests,

    /** The next answer is a stream of these steps, closed by "[DONE]" unless it is cut. */
    reply(...steps: ProviderStep[]) {
      answers.push((response) => play(response, steps));
    },

    /** The next answer is a plain one. A body that is a text is sent as it is. */
    answer(status: number, body: unknown) {
      answers.push((response) => sendJson(response, status, body));
    },

    /** Forgets the answers that nobody has asked for. */
    clearScript() {
      answers.splice(0);
    },

    async close() {
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
    },
  };
}

async function play(response: ServerResponse, steps: ProviderStep[]): Promise<void> {
  response.writeHead(200, { 'Content-Type': 'text/event-stream' });
  for (const step of steps) {
    if (step === CUT) {
      response.destroy();
      return;
    }
    if (typeof step === 'number') await new Promise((resolve) => setTimeout(resolve, step));
    else response.write(typeof step === 'string' ? step : `data: ${JSON.stringify(step)}\n\n`);
  }
  response.end('data: [DONE]\n\n');
}

function sendJson(response: ServerResponse, status: number, body: unknown): void {
  response.writeHead(status, { 'Content-Type': 'application/json' });
  response.end(typeof body === 'string' ? body : JSON.stringify(body));
}

async function readText(request: IncomingMessage): Promise<string> {
  const chunks: Buffer[] = [];
  for await (const chunk of request as AsyncIterable<Buffer>) chunks.push(chunk);
  return Buffer.concat(chunks).toString('utf8');
}
