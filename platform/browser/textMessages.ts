/** A text message as it reaches this phone. */
export interface TextMessage {
  from: string;
  text: string;
  /** It came to the mailbox. */
  isMail: boolean;
}

const ADDRESS = '/phone/messages';
const RECONNECT_MS = 3000;

/**
 * On a local install nobody runs a text-message service: the server hands what it sends to the phone frame that asked for it. The browser
 * connects again by itself, but gives up at the first refusal, such as that of a server that is closing. Only a server that has never let this
 * frame listen means it.
 */
export function receiveTextMessages(receive: (message: TextMessage) => void): void {
  if (typeof EventSource === 'undefined') return;
  let isLocalInstall = false;
  const connect = (): void => {
    const stream = new EventSource(ADDRESS);
    stream.addEventListener('open', () => (isLocalInstall = true));
    stream.addEventListener('error', () => {
      if (isLocalInstall && stream.readyState === EventSource.CLOSED) setTimeout(connect, RECONNECT_MS);
    });
    stream.addEventListener('message', (event) => {
      const message = readMessage(event.data);
      if (message) receive(message);
    });
  };
  connect();
}

function readMessage(data: unknown): TextMessage | null {
  try {
    const { from, text, channel } = JSON.parse(String(data)) as Record<string, unknown>;
    return typeof text === 'string'
      ? { from: typeof from === 'string' ? from : '', text, isMail: channel === 'email' }
      : null;
  } catch {
    return null;
  }
}
