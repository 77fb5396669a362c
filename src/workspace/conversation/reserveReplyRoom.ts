/** How far below the top of the stream a question stands while it is answered. */
const STREAMING_TURN_TOP_GAP_PX = 110;

/** Makes the last reply so high that at the end of the stream its question is near the top. */
export function reserveReplyRoom(stream: HTMLElement, reply: HTMLElement): void {
  let question = reply.previousElementSibling;
  while (question && question.getAttribute('data-msg-role') !== 'user') question = question.previousElementSibling;
  if (!question) return;
  const offset = reply.getBoundingClientRect().top - question.getBoundingClientRect().top;
  const below = parseFloat(getComputedStyle(reply).marginBottom) + parseFloat(getComputedStyle(stream).paddingBottom);
  const room = Math.round(stream.clientHeight - STREAMING_TURN_TOP_GAP_PX - offset - below);
  reply.style.minHeight = `${Math.max(0, room)}px`;
}
