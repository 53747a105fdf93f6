/**
 * Stands in for the recorder of the analytics service: it sends each batch to the URL that the
 * tracker's key names, first those from before it loaded. While the service is away, it tries again.
 * Its digest is in the edition "local".
 */
export const recorderScript = `globalThis.Wendrel = {
  record(url, eventType, batch, method) {
    const body = JSON.stringify({ gokey: encodeURIComponent(batch), gmkey: eventType });
    const send = () =>
      fetch(url, { method, body, mode: 'no-cors' }).catch(() => setTimeout(send, 5000));
    send();
  },
};
for (const call of globalThis.Wendrel_queue ?? []) Wendrel.record(...call.arguments);
`;
