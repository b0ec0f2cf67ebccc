import type { FastifyError, RouteHandlerMethod } from 'fastify';
import type { ApiEnvelope } from '../../contract/envelope';
import type { App } from './routes';
import { Refusal } from './refusal';

declare module 'fastify' {
  interface FastifyContextConfig {
    /** What the learner reads when the request doesn't fit its schema. */
    invalidText?: string;
    /** The handler's answer goes out as it is, for what is no JSON. */
    bare?: boolean;
  }
}

/** A handler returns the bare `data`, or nothing; the envelope is put around it here, and around every failure. */
export function answerInEnvelopes(api: App): void {
  api.addHook('onRoute', (route) => {
    if (route.config?.bare) return;
    const handler = route.handler;
    route.handler = async function (request, reply) {
      const data: unknown = await handler.call(this, request, reply);
      return { code: 1, msg: '', data: data === undefined ? {} : data } satisfies ApiEnvelope;
    } as RouteHandlerMethod;
  });

  // Most answers are one learner's own: neither a proxy nor the browser of a shared computer shall keep them.
  api.addHook('onRequest', async ({ routeOptions }, reply) => {
    if (!routeOptions.config.bare) reply.header('cache-control', 'no-store');
  });

  api.setErrorHandler((error: FastifyError | Refusal, request, reply) => {
    if (error instanceof Refusal) return reply.status(error.status).send(failure(error.msg, error.code, error.data));
    if (error.validation) {
      return reply.status(200).send(failure(request.routeOptions.config.invalidText ?? '提交的内容有误，请检查后重试'));
    }
    if (error.statusCode && error.statusCode < 500) {
      return reply.status(error.statusCode).send(failure(error.statusCode === 413 ? '提交的内容过大' : '请求格式有误'));
    }
    request.log.error({ err: error }, 'request failed');
    return reply.status(500).send(failure(''));
  });
}

const failure = (msg: string, code = 0, data: unknown = null): ApiEnvelope => ({ code, msg, data });
