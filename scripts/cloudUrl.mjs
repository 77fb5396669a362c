/** The cloud that the app is built for. It lies apart because the built host takes it along, far from all other scripts. */
export const cloudUrl = process.env.API_BASE_URL ?? 'http://127.0.0.1:8080';
