import { basename, dirname } from 'node:path';
import serveFiles from '@fastify/static';
import type { FastifyInstance } from 'fastify';
import type { ApiEnvelope } from '../../contract/envelope';
import { networkOf } from '../http/network';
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
      async ({ query, ip }, reply) => {
        reply.header('access-control-allow-origin', '*');
        reply.header('cross-origin-resource-policy', 'cross-origin');
        const text = textOf(query['text']);
        if (text.trim() === '') return reply.status(400).send(refusal('text_required'));
        const entryId = Number(textOf(query['entry_id']));
        const file = await service.find({ text, entryId, pitch: textOf(query['pitch']) }, networkOf({ ip }));
        if (file === null) return reply.status(404).send(refusal('speech_unavailable'));
        return reply.sendFile(basename(file), dirname(file), { maxAge: '1d' });
      },
    );

    // By its name a clip has an address that does not tell what is said in it, and that a phone may fetch ahead.
    scope.get<{ Params: { folder: string; name: string } }>(
      '/speech/clip/:folder(^[0-9a-f]{2}$)/:name(^[0-9a-f]{20}).mp3',
      { config: { guests: true, bare: true } },
      async ({ params }, reply) => {
        reply.header('access-control-allow-origin', '*');
        const file = service.clipFile(`${params.folder}/${params.name}`);
        return reply.sendFile(basename(file), dirname(file), { maxAge: '1d' });
      },
    );
  });
}

export const clipUrl = (origin: string, name: string): string => `${origin}/api/speech/clip/${name}.mp3`;

/** A parameter given twice counts as absent. */
function textOf(value: unknown): string {
  return typeof value === 'string' ? value : '';
}
