/*
 * Serves the page behind a share link as one HTML string without scripts. The route takes the code
 * from the query, asks the shares for a preview and answers with the preview page or with a page
 * for dead links that is built once at load. Both go through the same shell, which escapes the
 * title but takes its body as finished markup, so whoever builds a body must escape the texts in
 * it.
 */
import { escapeHtml } from '../http/escapeHtml';
import type { Routes } from '../http/routes';
import type { SharePreview } from './shares';

export const SHARE_PAGE = '/listen-share.html';

const STYLE = `body{margin:0;padding:20px;background:#f0fdf4;color:#172033;font:16px/1.6 system-ui,sans-serif}
main{max-width:420px;margin:auto;padding:20px;border-radius:20px;background:#fff}
img{width:100%;border-radius:14px}h1{margin:12px 0 4px;font-size:22px}p{margin:0;color:#667085}
ol{padding-left:24px}li{margin:12px 0}li p{font-size:14px}
a{display:block;margin-top:20px;padding:11px;border-radius:24px;background:#058257;color:#fff;text-align:center;text-decoration:none}`;

const page = (title: string, body: string): string => `<!doctype html>
<html lang="zh-CN"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width,initial-scale=1">
<title>${escapeHtml(title)} · Varnelo</title><style>${STYLE}</style></head>
<body><main>${body}<a href="/">打开 Varnelo 开始跟读</a></main></body></html>`;

function previewPage({ title, about, cover, lines }: SharePreview): string {
  const items = lines.map(({ jp, cn }) => `<li><span lang="ja">${escapeHtml(jp)}</span><p>${escapeHtml(cn)}</p></li>`);
  const head = `<img src="${escapeHtml(cover)}" alt=""><h1 lang="ja">${escapeHtml(title)}</h1><p>${escapeHtml(about)}</p>`;
  return page(title, `${head}<ol>${items.join('')}</ol>`);
}

const gonePage = page('链接已失效', '<h1>链接已失效</h1><p>分享链接不存在或已超过30天有效期，请让好友重新分享。</p>');

/** Where a shared link leads a guest: beside the app, not below the API. */
export const listenSharePage: Routes = (app, { listen }) => {
  app.get<{ Querystring: { code?: unknown } }>(SHARE_PAGE, async ({ query: { code } }, reply) => {
    // A missing code is undefined and a repeated one arrives as an array. Neither is looked up,
    // and both get the 404 page.
    const preview = typeof code === 'string' ? listen.shares.preview(code) : undefined;
    // The policy allows only images from this server and inline styles, so a script or an outside
    // stylesheet added to the page would not load. With no-cache a browser asks again before it
    // reuses its copy, so an expired link stops showing its preview.
    return reply
      .status(preview ? 200 : 404)
      .type('text/html; charset=utf-8')
      .header('content-security-policy', "default-src 'none'; img-src 'self'; style-src 'unsafe-inline'")
      .header('cache-control', 'no-cache')
      .send(preview ? previewPage(preview) : gonePage);
  });
};
