import type { FastifyError } from 'fastify';
import type { ApiEnvelope } from '../../contract/envelope';
import type { App } from '../app';
import { Refusal } from './refusal';

/** A handler returns the bare `data`; the envelope is put around it here, and around every failure. */
export function answerInEnvelopes(api: App): void {
  api.addHook('preSerialization', async (_request, reply, payload): Promise<unknown> => {
    if (reply.statusCode !== 200 || isEnvelope(payload)) return payload;
    return { code: 1, msg: '', data: payload ?? {} } satisfies ApiEnvelope;
  });

  api.setErrorHandler((error: FastifyError | Refusal, request, reply) => {
    if (error instanceof Refusal) {
      return reply.status(error.status).send(failure(error.code, error.msg, error.data));
    }
    if (error.validation) return reply.status(200).send(failure(0, 'Invalid parameters'));
    if (error.statusCode && error.statusCode < 500) {
      return reply.status(error.statusCode).send(failure(0, error.code ?? 'invalid_request'));
    }
    request.log.error({ err: error }, 'request failed');
    return reply.status(500).send(failure(0, ''));
  });
}

const envelopes = new WeakSet<object>();

function failure(code: number, msg: string, data: unknown = null): ApiEnvelope {
  const envelope = { code, msg, data };
  envelopes.add(envelope);
  return envelope;
}

const isEnvelope = (payload: unknown): boolean =>
  typeof payload === 'object' && payload !== null && envelopes.has(payload);
