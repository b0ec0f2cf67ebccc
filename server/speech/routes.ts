import { basename, dirname } from 'node:path';
import serveFiles from '@fastify/static';
import type { FastifyInstance } from 'fastify';
import type { ApiEnvelope } from '../../contract/envelope';
import type { Speech } from './speech';

const refusal = (msg: string): ApiEnvelope<null> => ({ code: 0, msg, data: null });

/** Players ask for speech by its address alone: without a token, in pieces, and from any page. */
export function speechRoutes(app: FastifyInstance, service: Speech): void {
  app.register(async (scope) => {
    if (!scope.hasReplyDecorator('sendFile'))
      await scope.register(serveFiles, { root: import.meta.dirname, serve: false });

    scope.get<{ Querystring: Record<string, unknown> }>(
      '/speech/word',
      { config: { guests: true, bare: true } },
      async ({ query }, reply) => {
        reply.header('access-control-allow-origin', '*');
        reply.header('cross-origin-resource-policy', 'cross-origin');
        const text = textOf(query['text']);
        if (text.trim() === '') return reply.status(400).send(refusal('text_required'));
        const entryId = Number(textOf(query['entry_id']));
        const file = await service.find({ text, entryId, pitch: textOf(query['pitch']) });
        if (file === null) return reply.status(404).send(refusal('speech_unavailable'));
        return reply.sendFile(basename(file), dirname(file), { maxAge: '1d' });
      },
    );
  });
}

/** A parameter given twice counts as absent. */
function textOf(value: unknown): string {
  return typeof value === 'string' ? value : '';
}
