import { setTimeout as wait } from 'node:timers/promises';
import { isDiskFull } from 'corvane-err-utils';
import { loadDialogs } from './loadDialogs.ts';

interface Application {
  applicationId: string;
  applicationName: string;
  environment?: NodeJS.ProcessEnv;
}

/** A message bus that hangs must not keep the process alive. */
const notificationTimeoutMs = 1000;

const diskFullReason =
  'The disk is full, or your quota is used up. Free up some space and try again.';

/**
 * Ends a start that can't go on. Standard error gets the reason in one line, and so does the desktop,
 * as a user who has clicked an icon sees no terminal. It names a full disk if that is the cause.
 */
export async function refuseStart(
  reason: string,
  application: Application,
  cause?: unknown,
): Promise<never> {
  const text = isDiskFull(cause) ? diskFullReason : reason;
  process.stderr.write(`${text}\n`);
  try {
    await showReason(text, application);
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
