import type { DesktopHost } from '../../host/index.ts';
import { getLogger } from '../../monitor/logger.ts';
import { currentPlatform } from '../../utils/platform.ts';

const logger = getLogger('main.service.unreadCount');

/** Empty for none, which removes a badge. */
export function formatUnreadCount(count: number): string {
  if (count > 9999) return '9999+';
  return count === 0 ? '' : String(count);
}

/** Shows the unread count beside the tray icon and on the dock icon, which only macOS can. */
export function createSetUnreadCountService({
  setTrayTitle,
  dock,
  platform = currentPlatform,
}: {
  setTrayTitle(text: string): void;
  dock: DesktopHost['dock'];
  platform?: string;
}) {
  return {
    setUnreadCount(count: number): void {
      if (platform !== 'darwin') return;
      const text = formatUnreadCount(count);
      logger.info(`setUnReadCount, unReadCount=${count}, unreadCountStr=${text}`);
      setTrayTitle(text);
      dock?.setBadge(text);
    },
  };
}
