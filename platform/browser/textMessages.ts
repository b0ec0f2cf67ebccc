/** A text message as it reaches this phone. */
export interface TextMessage {
  from: string;
  text: string;
  /** It came to the mailbox. */
  isMail: boolean;
}

const ADDRESS = '/phone/messages';

/**
 * On a local install nobody runs a text-message service: the server hands what it sends to the phone frame that asked for it. The browser
 * connects again by itself after a restart of the server.
 */
export function receiveTextMessages(receive: (message: TextMessage) => void): void {
  if (typeof EventSource === 'undefined') return;
  new EventSource(ADDRESS).addEventListener('message', (event) => {
    const message = readMessage(event.data);
    if (message) receive(message);
  });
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
