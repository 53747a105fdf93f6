import { createHash } from 'node:crypto';

/**
 * Stands in for the recorder of the analytics service: it sends each batch to the URL that the
 * tracker's key names, first those from before it loaded. Its digest is in the edition "local".
 */
export const recorderScript = `globalThis.Wendrel = {
  record(url, eventType, batch, method) {
    const body = JSON.stringify({ gokey: encodeURIComponent(batch), gmkey: eventType });
    fetch(url, { method, body, keepalive: true }).catch(() => undefined);
  },
};
for (const call of globalThis.Wendrel_queue ?? []) Wendrel.record(...call.arguments);
`;

export const recorderIntegrity = `sha384-${createHash('sha384').update(recorderScript).digest('base64')}`;
