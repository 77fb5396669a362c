/** How far below the top of the stream a question stands while it is answered. */
const STREAMING_TURN_TOP_GAP_PX = 110;

/** The height that the last reply needs, so that at the end of the stream its question is near the top. */
export function replyRoom(stream: HTMLElement, reply: HTMLElement): number {
  let question = reply.previousElementSibling;
  while (question && question.getAttribute('data-msg-role') !== 'user') question = question.previousElementSibling;
  if (!question) return 0;
  const offset = reply.getBoundingClientRect().top - question.getBoundingClientRect().top;
  const below = parseFloat(getComputedStyle(reply).marginBottom) + parseFloat(getComputedStyle(stream).paddingBottom);
  return Math.max(0, Math.round(stream.clientHeight - STREAMING_TURN_TOP_GAP_PX - offset - below));
}
