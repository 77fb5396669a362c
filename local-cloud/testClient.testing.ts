import { afterEach } from 'vitest';
import { type CloudOptions, startCloud } from './startCloud';

/** Starts a separate cloud for one test, in which the test can sign in. */
export async function openTestCloud(options: CloudOptions = {}) {
  const cloud = await startCloud(options);
  openClouds.push(cloud);
  return {
    cloud,
    /** Signs a user up, or in if the account exists. Resolves to a function that sends requests for this user. */
    async signIn(email = 'mara@example.com') {
      const credentials = JSON.stringify({ email, password: 'secret words', data: { full_name: 'Mara' } });
      const enter = (path: string) => fetch(`${cloud.url}/auth/v1${path}`, { method: 'POST', body: credentials });
      const signUp = await enter('/signup');
      const session = await (signUp.ok ? signUp : await enter('/token?grant_type=password')).json();
      const token: string = session.access_token;

      /**
       * Sends a request, such as "GET /v1/models", with an object or a form as its body. Resolves to the status, and to
       * `data` or `error`.
       */
      async function ask(route: string, body?: object, headers: Record<string, string> = {}) {
        const [method, path] = route.split(' ');
        const response = await fetch(cloud.url + path, {
          method,
          headers: { Authorization: `Bearer ${token}`, ...headers },
          body: body instanceof FormData || body === undefined ? body : JSON.stringify(body),
        });
        // biome-ignore lint/suspicious/noExplicitAny: each test reads the members that it expects.
        const reply = (await response.json()) as { data?: any; error?: { code: string } };
        return { status: response.status, headers: response.headers, ...reply };
      }
      return { token, ask };
    },
  };
}

const openClouds: Awaited<ReturnType<typeof startCloud>>[] = [];
afterEach(async () => {
  await Promise.all(openClouds.splice(0).map((cloud) => cloud.close()));
});
