// Serves tests that run in Chromium: each WebSocket connection gets a session of its own.
import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { WebSocketServer } from 'ws';
import {
  type BackendCall,
  type BackendMessage,
  decodeMessage,
  encodeMessage,
} from '../common/backendMessages.ts';
import { startBackendSession } from './backendSession.ts';

// Any web page can open a WebSocket to loopback, so the path is a secret.
const path = `/${crypto.randomUUID()}`;
const server = new WebSocketServer({ host: '127.0.0.1', port: 0, path });

server.on('connection', (socket) => {
  const send = (message: BackendMessage) => socket.send(encodeMessage(message));
  const starting = startBackendSession((...push) => send({ push }));
  socket.on('message', async (data) => {
    const { id, method, args } = decodeMessage<BackendCall>(String(data));
    try {
      const session = await starting;
      send({ id, value: await Reflect.get(session, method)(...args) });
    } catch (error) {
      send({ id, error: error instanceof Error ? (error.stack ?? error.message) : String(error) });
    }
  });
});

process.on('unhandledRejection', (error) => console.error('Unhandled in the test backend:', error));
process.on('disconnect', () => process.exit());
await once(server, 'listening');
process.send?.(`ws://127.0.0.1:${(server.address() as AddressInfo).port}${path}`);
