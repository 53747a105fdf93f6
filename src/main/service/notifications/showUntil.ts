import type { DesktopHost, HostNotification, HostNotificationOptions } from '../../host/index.ts';

/**
 * Shows a notification of an account, which goes when the account ends: whoever signs in next must
 * neither read it nor open what it is about.
 */
export async function showUntil(
  signal: AbortSignal,
  host: Pick<DesktopHost, 'showNotification'>,
  { onClick, onAction, onClose, ...options }: HostNotificationOptions,
): Promise<HostNotification | undefined> {
  if (signal.aborted) return undefined;
  const close = () => notification?.close();
  const notification = await host.showNotification({
    ...options,
    ...(onClick && { onClick: () => signal.aborted || onClick() }),
    ...(onAction && { onAction: (id) => signal.aborted || onAction(id) }),
    onClose() {
      signal.removeEventListener('abort', close);
      onClose?.();
    },
  });
  if (signal.aborted) close();
  else signal.addEventListener('abort', close);
  return notification;
}
