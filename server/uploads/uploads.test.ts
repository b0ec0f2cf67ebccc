/*
 * Tries uploads against a test server: mostly as whole requests through `app.inject`, once over a
 * raw socket and once on the `Uploads` class directly. Most pictures and recordings are short byte
 * strings built by hand, with little more than the head that the checks read. A refusal comes as
 * code 0 with a message, so the tests compare the body rather than the status. Each test starts a
 * server of its own.
 */
import { once } from 'node:events';
import { readdirSync, rmSync } from 'node:fs';
import { connect } from 'node:net';
import { expect, it, vi } from 'vitest';
import { toneWav } from '../../e2e/kit/tone';
import { testServer, type TestServer } from '../testing';
import { testPicture } from './testPicture';

/**
 * A true picture, 3 pixels wide and 2 high. Other cases cut it, pad it or overwrite its size.
 */
const PNG = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAMAAAACCAYAAACddGYaAAAAEklEQVR4nGNgYGD4z4AKGBkAAgAeAAH/vUnqAAAAAElFTkSuQmCC',
  'base64',
);
/**
 * Fills up with zeros to `length`, or cuts off there: `sized('OggS')` is 4 bytes of text and 60
 * zeros.
 */
const sized = (start: string, length = 64) => Buffer.concat([Buffer.from(start, 'latin1')], length);

const partHead = (name: string) =>
  `--b\r\nContent-Disposition: form-data; name="file"; filename="${name}"\r\nContent-Type: text/html\r\n\r\n`;

/**
 * The default name tries to climb out of the folder and claims to be a page, as does the content
 * type in `partHead`; neither may show in the result. An empty `end` leaves the form without its
 * closing boundary, like a connection that broke off.
 */
async function upload({ app }: TestServer, token: string, file: Buffer, name = 'evil/../name.html', end = '--b--') {
  return app.inject({
    method: 'POST',
    url: '/api/common/upload',
    headers: { token, 'content-type': 'multipart/form-data; boundary=b', host: 'localhost:8787' },
    payload: Buffer.concat([Buffer.from(partHead(name)), file, Buffer.from(`\r\n${end}\r\n`)]),
  });
}

it('keeps a picture under a name of its own and serves it as what it is', async () => {
  const server = await testServer();
  const { id, token, post, get } = server.learner();
  const { data } = (await upload(server, token, PNG)).json();
  expect(data).toMatchObject({ id: expect.any(Number), width: 3, height: 2 });
  expect(data.url).toMatch(/^\/uploads\/20261201\/[0-9a-f]{32}\.png$/);
  expect(data.fullurl).toBe(`http://localhost:8787${data.url}`);

  const file = await server.app.inject(data.url);
  expect(file.headers).toMatchObject({ 'content-type': 'image/png', 'x-content-type-options': 'nosniff' });
  expect(file.rawPayload).toEqual(PNG);
  // Byte 0 of a PNG is 0x89 and bytes 1 to 3 are its letters, so the range has a readable answer.
  const part = await server.app.inject({ url: data.url, headers: { range: 'bytes=1-3' } });
  expect([part.statusCode, part.payload]).toEqual([206, 'PNG']);

  // The profile is sent the full address but gives back the bare path, which is what `ownByUrl`
  // looks up.
  const profile = { nickname: '小林', bio: '', learning_goal: '', gender: 0, birthday: '', avatar: data.fullurl };
  await post('/user/profile', profile);
  expect((await get('/user/index')).data).toMatchObject({ userinfo: { id, avatar: data.url } });
  // The file belongs to the first learner, so the same address is refused from another.
  expect(await server.learner().post('/user/profile', profile)).toMatchObject({ code: 0 });
});

/**
 * The head is a frame part of 17 bytes (0x0011) with 8 bits, height 2 and width 3, filled up to 64
 * bytes. Behind it, each scan is just its two-byte marker, so `jpeg(200)` adds 400 bytes.
 */
const jpeg = (scans: number) =>
  Buffer.concat([sized('\xff\xd8\xff\xc0\0\x11\x08\0\x02\0\x03'), Buffer.alloc(2 * scans, 'ffda', 'hex')]);

it('judges a file by its content alone', async () => {
  const server = await testServer();
  const { token } = server.learner();
  // What it is, its bytes, and the extension it should be kept under; an empty extension means
  // that it must be refused.
  const cases: [string, Buffer, string][] = [
    ['a JPEG picture', jpeg(10), 'jpg'],
    ['a photo with a film behind it', jpeg(200), 'jpg'],
    ['a picture of thousands of scans', jpeg(10_000), ''],
    ['a photo with a huge one behind it', Buffer.concat([jpeg(1), Buffer.from('ffc000110875307530030000', 'hex')]), ''],
    [
      'a GIF picture of a hundred thousand frames',
      Buffer.concat([testPicture, Buffer.alloc(200_000, '21f9', 'hex')]),
      '',
    ],
    ['a WebP picture', sized('RIFF\0\0\0\0WEBPVP8X\x0a\0\0\0\x10'), 'webp'],
    ['a WebP picture that moves', sized('RIFF\0\0\0\0WEBPVP8X\x0a\0\0\0\x12'), ''],
    ['a PNG picture that moves', Buffer.concat([PNG.subarray(0, 33), sized('\0\0\0\x08acTL')]), ''],
    ['a recording of Chromium', sized('\x1a\x45\xdf\xa3'), 'webm'],
    ['a recording of Safari', sized('\0\0\0\x20ftypisom'), 'm4a'],
    ['a wave file', sized('RIFF\0\0\0\0WAVEfmt '), 'wav'],
    ['an MP3 without a tag', sized('\xff\xfb\x90\x64'), 'mp3'],
    ['a picture in the box of a film', sized('\0\0\0\x20ftypheic'), ''],
    ['a page', sized('<!doctype html><script>'), ''],
    ['next to nothing', Buffer.from('GIF89a'), ''],
  ];
  for (const [what, file, extension] of cases) {
    // The same name throughout, so only the bytes can make the difference.
    const answer = (await upload(server, token, file, 'picture.png')).json();
    if (extension) expect(answer.data.url, what).toMatch(new RegExp(`\\.${extension}$`));
    else expect(answer, what).toEqual({ code: 0, msg: '不支持的文件格式', data: null });
  }
});

it('turns away strangers and files that are too large or break off, and keeps nothing of them', async () => {
  const server = await testServer();
  const stranger = await upload(server, 'no such token', PNG);
  expect([stranger.statusCode, stranger.json().code]).toEqual([401, 401]);
  const { token } = server.learner();
  // Still a PNG by its head, but padded to one byte over the 10 MiB for pictures. It is well below
  // the limit of the form, so the refusal comes from the size check for its kind.
  const picture = await upload(server, token, Buffer.concat([PNG], 10 * 1_048_576 + 1));
  expect(picture.json().msg).toBe('文件过大，请重新选择');
  expect((await upload(server, token, sized('OggS', 20 * 1_048_576 + 1))).json()).toMatchObject({ code: 0 });
  expect((await upload(server, token, PNG, 'a.png', '')).json().msg).toBe('文件没有传完，请重试');
  // Not even the folder of the day is there: it is made only after type and size have passed, and
  // `keep` removes its draft whatever happens.
  expect(readdirSync(server.house.uploads.folder)).toEqual([]);
});

/**
 * Width and height stand at bytes 16 and 20, behind the signature (8), the length (4) and the name
 * (4) of the first chunk. With 20,000 for both, a file of under a hundred bytes claims 400 million
 * pixels. With 0 the product is 0, which is refused as damaged before the limit is looked at.
 */
const widePng = (side: number) => {
  const file = Buffer.from(PNG);
  file.writeUInt32BE(side, 16);
  file.writeUInt32BE(side, 20);
  return file;
};
/** On a screen of one pixel, with a colour table of two and a comment before the frame. */
const wideGif = sized('GIF89a\x01\0\x01\0\x80\0\0......\x21\xfe\x02ha\0\x2c\0\0\0\0\xff\xff\xff\xff\0');

/** One FF too many stands before the true frame. Taken for the length of a part, what follows leads to a small frame far behind. */
const paddedJpeg = Buffer.alloc(50_000);
// The true frame, 20,000 by 20,000 (0x4e20), has its marker at byte 3, after the extra FF at byte
// 2.
paddedJpeg.write('ffd8ffffc00011084e204e2003', 0, 'hex');
// A reader that takes bytes 2 and 3 for a marker finds the length 0xc000 at byte 4 and jumps to 4
// + 49,152 = 49,156. There this frame of 1 by 1 waits for it.
paddedJpeg.write('ffc00011080001000103', 4 + 0xc000, 'hex');

it.each([
  ['a small file that unpacks to gigabytes', widePng(20_000), '图片尺寸过大，请重新选择'],
  ['a small frame behind a hidden large one', paddedJpeg, '图片尺寸过大，请重新选择'],
  ['a frame larger than its picture', wideGif, '图片尺寸过大，请重新选择'],
  ['a picture without a size', widePng(0), '图片已损坏，请重新选择'],
])('takes no picture that browsers could not show: %s', async (_, file, msg) => {
  const server = await testServer();
  expect((await upload(server, server.learner().token, file)).json()).toEqual({ code: 0, msg, data: null });
});

it('leaves a connection open to the next request when it reads no further in a form', async () => {
  const { app, house, learner } = await testServer();
  const { port } = new URL(await app.listen({ host: '127.0.0.1', port: 0 }));
  // Two files where the route takes one: it is done after the first, while half a megabyte of the
  // form is still to be read.
  const parts = [PNG, Buffer.alloc(500_000)].flatMap((file) => [
    Buffer.from(partHead('a.png')),
    file,
    Buffer.from('\r\n'),
  ]);
  const form = Buffer.concat([...parts, Buffer.from('--b--\r\n')]);
  const { token } = learner();

  // Sends both requests over one socket, since `inject` uses no connection, and returns the two
  // status lines. If the rest of the form were left unread, the second request would get no
  // answer.
  const ask = async () => {
    const socket = connect(Number(port), '127.0.0.1');
    const head = `host: x\r\ntoken: ${token}\r\ncontent-type: multipart/form-data; boundary=b\r\ncontent-length: ${form.length}`;
    socket.write(`POST /api/common/upload HTTP/1.1\r\n${head}\r\n\r\n`);
    socket.write(form);
    const [first] = (await once(socket, 'data')) as [Buffer];
    socket.write('GET /api/no/such/thing HTTP/1.1\r\nhost: x\r\nconnection: close\r\n\r\n');
    const [second] = (await once(socket, 'data')) as [Buffer];
    socket.destroy();
    return [first, second].map((answer) => answer.toString().split('\r\n')[0]);
  };
  expect(await ask()).toEqual(['HTTP/1.1 200 OK', 'HTTP/1.1 404 Not Found']);
  // As on a full disk: nothing can be written down.
  rmSync(house.uploads.folder, { recursive: true });
  // `keep` can't write its draft without the folder. That is a failure of the writer, not of the
  // sender, so it is a 500 and not a refusal, and the rest of the form must be read all the same.
  expect(await ask()).toEqual(['HTTP/1.1 500 Internal Server Error', 'HTTP/1.1 404 Not Found']);
});

it('measures a sound anew that was given up on a busy machine', async () => {
  const { house, learner } = await testServer();
  const { id } = learner();
  const sound = await house.uploads.keep(id, Buffer.from(toneWav(2)));
  // Only the next call of `setTimeout` runs its callback at once, so that time is up before the
  // sound is measured; later calls get the real timer.
  vi.spyOn(globalThis, 'setTimeout').mockImplementationOnce((timeIsUp) => timeIsUp() as never);
  await expect(house.uploads.lengthOf(id, sound)).rejects.toThrow('请稍后再试');
  // The failed attempt wrote no seconds, and `lengthOf` forgets a measurement once it settles, so
  // this call starts a new one instead of repeating the refusal.
  expect(await house.uploads.lengthOf(id, sound)).toBe(2);
});
