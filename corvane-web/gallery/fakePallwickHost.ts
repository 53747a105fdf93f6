/*
 * Installs a global bridge object that answers a page's host calls with fixed data, and returns a
 * function that removes it again.
 */
import type { ChannelEvent, PallwickBridge } from 'veldra/host';

const modules = {
  'biz.util': ['openLink'],
  'biz.brevan': ['getClipboardData'],
  'device.notification': ['alert', 'confirm', 'toast'],
};

const clipboard = { html: '<p>Pasted by the host</p>', text: 'Pasted by the host' };

/** Stands in for the messaging product that shows the page. Reports each call. */
export function startFakePallwickHost(onCall: (name: string, params: object) => void): () => void {
  let deliver: ((event: ChannelEvent) => void) | undefined;
  const bridge: PallwickBridge = {
    platform: 'ios',
    version: '7.2.0',
    language: 'en-US',
    // Each call is reported before it is answered, and a name without a case here resolves to
    // undefined.
    async invoke(name, params) {
      onCall(name, params);
      if (name === 'runtime.getModules') return modules;
      if (name === 'biz.brevan.getClipboardData') return clipboard;
      // A published event goes straight back to the page's own listener, or nowhere if none is
      // registered yet.
      if (name === 'internal.channel.publish') deliver?.(params as ChannelEvent);
      return undefined;
    },
    onChannelEvent(listener) {
      // One listener is kept; a later one replaces it.
      deliver = listener;
    },
  };
  globalThis.pallwick = bridge;
  return () => {
    // Stopping an older fake leaves a newer one in place: after starting A and then B, stopping A
    // changes nothing.
    if (globalThis.pallwick === bridge) globalThis.pallwick = undefined;
  };
}
