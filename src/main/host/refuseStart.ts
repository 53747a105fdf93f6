import { setTimeout as wait } from 'node:timers/promises';
import { loadDialogs } from './loadDialogs.ts';

interface Application {
  applicationId: string;
  applicationName: string;
  environment?: NodeJS.ProcessEnv;
}

/** A message bus that hangs must not keep the process alive. */
const notificationTimeoutMs = 1000;

export const diskFullReason =
  'The disk is full, or your quota is used up. Free up some space and try again.';

/**
 * Ends a start that can't go on. Standard error gets the reason in one line, and so does the desktop,
 * as a user who has clicked an icon sees no terminal.
 */
export async function refuseStart(reason: string, application: Application): Promise<never> {
  process.stderr.write(`${reason}\n`);
  try {
    await showReason(reason, application);
  } finally {
    process.exit(1);
  }
}

async function showReason(
  reason: string,
  { applicationId, applicationName, environment = process.env }: Application,
): Promise<void> {
  const dialogs = await loadDialogs(environment);
  const box = { type: 'error', title: applicationName, message: reason, buttons: ['OK'] } as const;
  await dialogs.showMessageBox(box).catch(async () => {
    // The desktop has no program for message boxes.
    const [{ Notifications }, { MessageBuses }] = await Promise.all([
      import('./services/notifications.ts'),
      import('./services/messageBus.ts'),
    ]);
    const application = { id: applicationId, name: applicationName };
    const notifications = new Notifications(new MessageBuses(environment), application);
    const shown = notifications.show({ title: applicationName, body: reason });
    await Promise.race([shown, wait(notificationTimeoutMs)]);
  });
}
