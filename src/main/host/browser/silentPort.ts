import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';

/**
 * Resolves to a port of this machine that accepts a connection and never responds. The browser's
 * first window requests its page before anyone can serve it, and waits there until it gets another.
 * If the request failed instead, the browser would start a process to show the error, and then one
 * more for our page.
 */
export async function listenSilently(): Promise<number> {
  const server = createServer((socket) => {
    socket.unref();
    socket.on('error', () => socket.destroy());
    socket.once('close', () => server.close());
  });
  server.unref();
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  return (server.address() as AddressInfo).port;
}
