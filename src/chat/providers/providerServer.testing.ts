import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { findRefusal, PROVIDER_SERVICES, type ServiceId } from './providerServices.testing';

/** One step of a reply: an event, raw text, a pause in milliseconds, or the end of the connection. */
type ProviderStep = Record<string, unknown> | string | number | typeof CUT;

/** Destroys the socket, like a network failure in the middle of the reply. */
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
 * A model provider on localhost. Sends the responses that the test has added, in order, and records every request.
 * Without any, it sends a list of one model or a greeting. Under the URL from `urlOf`, it first rejects whatever the
 * real service would reject.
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
    /** The base URL for the provider's configuration. */
    url: `${origin}/v1`,
    urlOf: (service: ServiceId) => `${origin}/as-${service}${PROVIDER_SERVICES[service].path}`,
    requests,

    /** Adds a response that streams these steps, followed by "[DONE]" unless it is cut. */
    reply(...steps: ProviderStep[]) {
      answers.push((response) => play(response, steps));
    },

    /** Adds a response without a stream. A string is sent as it is. */
    answer(status: number, body: unknown) {
      answers.push((response) => sendJson(response, status, body));
    },

    /** Removes the responses that weren't used. */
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
