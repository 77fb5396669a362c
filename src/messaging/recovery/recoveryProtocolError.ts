/** Thrown if the server's responses contradict each other. */
export class ImRecoveryProtocolError extends Error {
  readonly code = 'IM_PROTOCOL_INVALID';
}
