import { afterEach } from 'vitest';
import { type CloudOptions, startCloud } from './startCloud';

/** A cloud of its own for one test, and somebody who is signed in there. */
export async function openTestCloud(options: CloudOptions = {}) {
  const cloud = await startCloud(options);
  openClouds.push(cloud);
  return {
    cloud,
    /** Signs somebody up, or in, and answers a way to ask the cloud in that name. */
    async signIn(email = 'mara@example.com') {
      const credentials = JSON.stringify({ email, password: 'secret words', data: { full_name: 'Mara' } });
      const enter = (path: string) => fetch(`${cloud.url}/auth/v1${path}`, { method: 'POST', body: credentials });
      const signUp = await enter('/signup');
      const session = await (signUp.ok ? signUp : await enter('/token?grant_type=password')).json();
      const token: string = session.access_token;

      /** "GET /v1/models", and the body as an object or a form. Answers the status, and `data` or `error`. */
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
