import type { FastifyRequest } from 'fastify';
import { Refusal } from '../http/refusal';
import type { Settings } from '../settings';
import { frameCookie } from './frame';
import type { Phone } from './phone';

/** What the operator's gateway is posted, as JSON. */
interface OutgoingMessage {
  channel: 'sms' | 'email';
  /** A mobile number or an e-mail address. */
  to: string;
  text: string;
}

const GATEWAY_TIMEOUT_MS = 10_000;

/**
 * The way on which a message reaches whoever asks for it: the operator's gateway where there is one, and then no other; else the phone frame that
 * asked. Refuses at once when there is no way, so that no code is made in vain.
 */
export function courierFor(
  request: FastifyRequest,
  { settings: { messageGateway }, phone }: { settings: Settings; phone: Phone },
): (message: OutgoingMessage) => Promise<void> {
  if (messageGateway) return (message) => postToGateway(messageGateway, message);
  const frame = frameCookie.of(request);
  if (!frame) throw new Refusal('验证码无法送达，请在运行服务器的电脑上打开应用');
  return async ({ channel, text }) => phone.deliver({ to: frame, text, channel });
}

async function postToGateway(address: string, message: OutgoingMessage): Promise<void> {
  const response = await fetch(address, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(message),
    redirect: 'error',
    signal: AbortSignal.timeout(GATEWAY_TIMEOUT_MS),
  }).catch(() => undefined);
  await response?.body?.cancel();
  if (response?.ok) return;
  // Neither the message, which holds a code, nor the address, which may hold a key.
  console.error(`The message gateway ${response ? `answered ${response.status}` : 'cannot be reached'}.`);
  throw new Refusal('验证码发送失败，请稍后重试');
}
