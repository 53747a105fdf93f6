/*
 * Reports whether Microsoft Teams is connected to a mailbox and keeps track of attempts to
 * authorise it. Starting records a flow and returns the page to open; the client then asks for the
 * flow's stage by id until it expires. These handlers only ever store the PROCESSING stage and
 * only ever clear the connected flag.
 */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { ServiceRefusal } from '../../ServiceRefusal.ts';
import { integratedApp, teamsAppCode } from '../../settings/integratedApps.ts';
import { type Handlers, handler } from '../Handler.ts';
import { writeHandler } from './writeHandler.ts';

const appCode = z.literal(teamsAppCode);
const flowLifetimeMs = 10 * 60_000;

export const integratedAppHandlers: Handlers = {
  ListMemberIntegratedApps: handler({}, (_, { mailbox }) => ({
    apps: [
      {
        app: { appCode: teamsAppCode, name: 'Microsoft Teams' },
        availability: 'AVAILABLE' as const,
        connectionStatus: integratedApp.read(mailbox).isConnected
          ? ('CONNECTED' as const)
          : ('NOT_CONNECTED' as const),
      },
    ],
  })),

  StartIntegratedAppAuthorization: handler(
    { appCode, requestId: z.string().min(1) },
    ({ requestId }, { mailbox, origin }) => {
      const { flows } = integratedApp.read(mailbox);
      // The client's requestId makes starting repeatable: a retry finds the flow it created before
      // and gets the same id and launch address, with no second flow stored.
      const known = flows.find((flow) => flow.requestId === requestId);
      const id = known?.id ?? randomUUID();
      if (!known) {
        integratedApp.patch(mailbox, {
          flows: [
            ...flows,
            { id, requestId, stage: 'PROCESSING', expiresAt: Date.now() + flowLifetimeMs },
          ],
        });
      }
      return {
        flow: { id },
        launchUrl: `${origin}/authorizeApp?${new URLSearchParams({ owner: mailbox.account.email, flow: id })}`,
      };
    },
  ),

  GetIntegratedAppAuthorization: handler({ flowId: z.string() }, ({ flowId }, { mailbox }) => {
    // Unknown and expired flows get the same answer. The lifetime is 600,000 ms and the comparison
    // is strict, so a flow is found up to 599,999 ms after its start and refused from then on.
    const flow = integratedApp
      .read(mailbox)
      .flows.find(({ id, expiresAt }) => id === flowId && expiresAt > Date.now());
    if (!flow)
      throw new ServiceRefusal('integratedApp.flowExpired', 'The authorisation has expired.');
    return { flow: { id: flow.id, stage: flow.stage } };
  }),

  DisconnectIntegratedApp: writeHandler('SETTINGS_CHANGED')(
    'Disconnect an app',
    { appCode },
    (_, { mailbox }) => integratedApp.patch(mailbox, { isConnected: false }),
  ),
};
