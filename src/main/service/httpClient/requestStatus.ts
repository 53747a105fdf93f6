import * as http from 'node:http';
import * as https from 'node:https';

/** Opens a connection for this one request: one that was kept says nothing about the network now. */
export function requestStatus(url: string, signal: AbortSignal): Promise<number | undefined> {
  return new Promise((resolve, reject) => {
    const { get } = url.startsWith('https:') ? https : http;
    const request = get(url, { agent: false, signal }, ({ statusCode }) => {
      resolve(statusCode);
      request.destroy();
    });
    request.on('error', reject);
  });
}
