/** Thrown if the server's replies contradict each other. */
export class ImRecoveryProtocolError extends Error {
  readonly code = 'IM_PROTOCOL_INVALID';
}
