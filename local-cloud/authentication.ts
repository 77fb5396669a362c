import { isEmail, isPasswordOf, isPersonName, newAccount } from './accounts';
import { ApiFailure, type Call, type CloudServices, readJson, sendJson, textOf } from './http';
import { openPasswordReset } from './passwordResets';
import { storageFailure } from './storageFailure';
import { authorize, openSession, renewSession, userOf } from './tokens';

const LOCALE_MAX_CHARS = 35;

/** Handles the requests below `/auth/v1`. Their responses and errors have their own format, not that of the API. */
export async function answerAuthentication(cloud: CloudServices, { request, response, url }: Call): Promise<void> {
  const { data } = cloud;
  const route = `${request.method} ${url.pathname.slice('/auth/v1'.length)}`;
  const refuse = (status: number, errorCode: string, msg: string) =>
    sendJson(response, status, { code: status, error_code: errorCode, msg });

  try {
    switch (route) {
      case 'POST /signup': {
        const body = await readJson(request);
        const email = textOf(body.email).trim().toLowerCase();
        const details = (body.data ?? {}) as Record<string, unknown>;
        if (!isEmail(email)) return refuse(400, 'validation_failed', 'Unable to validate email address');
        if (!isPersonName(textOf(details.full_name))) return refuse(400, 'validation_failed', 'This name is too long');
        if (data.accountByEmail(email)) return refuse(422, 'user_already_exists', 'User already registered');
        const record = newAccount(
          email,
          textOf(body.password),
          textOf(details.full_name),
          textOf(details.locale).slice(0, LOCALE_MAX_CHARS) || 'en',
        );
        const session = data.change(() => openSession(data, data.addAccount(record)));
        return sendJson(response, 200, session);
      }
      case 'POST /token': {
        const body = await readJson(request);
        if (url.searchParams.get('grant_type') === 'refresh_token') {
          const session = renewSession(data, textOf(body.refresh_token));
          if (session) return sendJson(response, 200, session);
          return refuse(400, 'refresh_token_not_found', 'Invalid Refresh Token: Refresh Token Not Found');
        }
        const email = textOf(body.email).trim().toLowerCase();
        const account = data.accountByEmail(email);
        const isRight = account && isPasswordOf(account, textOf(body.password));
        if (isRight) return sendJson(response, 200, openSession(data, account));
        return refuse(400, 'invalid_credentials', 'Invalid login credentials');
      }
      case 'POST /logout': {
        const { account, sessionId } = authorize(data, request.headers.authorization);
        account.sessions.delete(sessionId);
        response.writeHead(204).end();
        return;
      }
      case 'POST /recover':
        await openPasswordReset(cloud, textOf((await readJson(request)).email));
        return sendJson(response, 200, {});
      case 'GET /user':
        return sendJson(response, 200, userOf(authorize(data, request.headers.authorization).account));
      default:
        return refuse(404, 'not_found', `No such route: ${route}`);
    }
  } catch (error) {
    const failure = error instanceof ApiFailure ? error : storageFailure(error);
    if (!failure) throw error;
    return refuse(failure.status, failure.code.toLowerCase(), failure.message);
  }
}
