import type { Learner, Sessions } from '../accounts/sessions';
import type { App } from './routes';
import { loggedOut, Refusal } from './refusal';

declare module 'fastify' {
  interface FastifyRequest {
    /** Who asks. `id` is 0 for a guest, which only routes that let guests in ever see. */
    learner: Learner;
  }
  interface FastifyContextConfig {
    /** Answers also without a login. */
    guests?: boolean;
    /** HTTP status of the answer to a missing or ended login, where 200 would not do. */
    loggedOutStatus?: number;
  }
}

const guest: Learner = { id: 0, sessionId: 0 };

/** Resolves the `token` header once for each request: a route that doesn't open itself to guests is never reached without a login. */
export function requireLogin(api: App, sessions: Sessions): void {
  api.decorateRequest('learner');
  api.addHook('onRequest', async (request) => {
    const token = request.headers['token'];
    const { guests, loggedOutStatus } = request.routeOptions.config;
    request.learner = guest;
    if (typeof token !== 'string' || token === '') {
      if (!guests) throw loggedOut(undefined, loggedOutStatus);
      return;
    }
    try {
      request.learner = sessions.resolve(token);
    } catch (error) {
      if (guests && error instanceof Refusal) return;
      throw error instanceof Refusal ? loggedOut(error.msg, loggedOutStatus) : error;
    }
  });
}
