/** An error whose message tells the user what keeps the app from starting. */
export class StartError extends Error {}
