/*
 * Offers the legal documents to guests in two forms: data with the body's HTML inside, and the
 * full page sent as HTML.
 */
import { Type } from 'typebox';
import type { Routes } from '../http/routes';
import { documentKeys, documentPage, publishedDocument } from './documents';

/**
 * Keys outside the table do not pass, so the file name comes from the table and not from the
 * request.
 */
const querystring = Type.Object({ key: Type.Enum(documentKeys) });

export const legalRoutes: Routes = (api) => {
  api.get('/protocol/detail', { config: { guests: true }, schema: { querystring } }, async ({ query }) =>
    publishedDocument(query.key),
  );

  api.get(
    '/protocol/view',
    { config: { guests: true, bare: true }, schema: { querystring } },
    async ({ query }, reply) =>
      reply
        .type('text/html; charset=utf-8')
        .header('content-security-policy', "default-src 'none'; style-src 'unsafe-inline'")
        .send(await documentPage(query.key)),
  );
};
