import type { ServerResponse } from 'node:http';

/**
 * One step of a scripted reply: an event, a pause in milliseconds or until a promise resolves, or the end of the
 * connection.
 */
export type ReplyStep = { event: Record<string, unknown> } | { cut: true } | number | (() => Promise<unknown>);

export const think = (delta: string): ReplyStep => ({ event: { type: 'thinking', delta } });
export const text = (delta: string): ReplyStep => ({ event: { type: 'content', delta } });
export const serverEvent = (type: string, fields: Record<string, unknown> = {}): ReplyStep => ({
  event: { type, ...fields },
});
/**
 * Destroys the socket, as if the network had failed in the middle of the reply. The client loses what it hasn't read
 * yet.
 */
export const cut = (): ReplyStep => ({ cut: true });

/** Returns the complete texts of a scripted reply. */
export function wholeReply(steps: ReplyStep[]) {
  const join = (type: string) =>
    steps
      .map((step) => (typeof step === 'object' && 'event' in step && step.event.type === type ? step.event.delta : ''))
      .join('');
  return { content: join('content'), reasoning: join('thinking') };
}

/** Whether the script ends in a complete reply, not in a failure. */
export const isWhole = (steps: ReplyStep[]): boolean =>
  !steps.some((step) => typeof step === 'object' && ('cut' in step || step.event.type === 'error'));

/** Sends the steps as an event stream, until the client disconnects. */
export async function playReply(response: ServerResponse, steps: ReplyStep[], inputTokens: number): Promise<void> {
  response.writeHead(200, { 'Content-Type': 'text/event-stream', 'Cache-Control': 'no-store' });
  const hasLeft = new Promise<'left'>((resolve) => response.once('close', () => resolve('left')));
  // Line feeds only: some clients recognize no other end of a frame.
  const send = (event: Record<string, unknown>) => response.write(`data: ${JSON.stringify({ event })}\n\n`);

  let hasEnded = false;
  for (const step of steps) {
    if (response.destroyed) return;
    if (typeof step === 'number' || typeof step === 'function') {
      const isOver = typeof step === 'number' ? pause(step) : step();
      if ((await Promise.race([hasLeft, isOver])) === 'left') return;
    } else if ('cut' in step) {
      response.destroy();
      return;
    } else {
      send(step.event);
      hasEnded = step.event.type === 'done' || step.event.type === 'error';
    }
  }
  if (!hasEnded) {
    const outputTokens = countTokens(wholeReply(steps).content);
    send({ type: 'usage', usage: { input_tokens: inputTokens, output_tokens: outputTokens } });
    send({ type: 'done' });
  }
  response.end();
}

function pause(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms).unref());
}

/** Estimates four characters per token, which is good enough for a stand-in. */
export function countTokens(content: string): number {
  return Math.ceil(content.length / 4);
}
