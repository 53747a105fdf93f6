/*
 * Follows the desktop updater and offers a header entry once an update has been downloaded. The
 * first hook merges the updater's current state with its later event, and the second turns the
 * result into the header item. Without the full updater API the entry never appears.
 */
import { UpgradeIcon } from 'corvane-component';
import { useEffect, useState } from 'react';
import { UpdateEvent, type UpdaterSnapshot } from '#common/bridge/updater.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { FunctionalItem } from './FunctionalArea.tsx';

export type UpdaterApi = {
  getCurrentState?: () => Promise<UpdaterSnapshot>;
  /** Returns an unsubscribe function. */
  on?: (eventName: typeof UpdateEvent.UpdateDownloaded, listener: () => void) => () => void;
  openUpdateWindow?: () => Promise<void>;
};

export type UpdateEntranceState = {
  /** Whether a downloaded update is ready to install. */
  showUpdateEntrance: boolean;
  showRedDot: boolean;
  openUpdateWindow: () => Promise<void>;
};

/** Follows the updater. The red dot never returns once the user has opened the updater window. */
export function useUpdaterStatus({
  getCurrentState,
  on,
  openUpdateWindow,
}: UpdaterApi = {}): UpdateEntranceState {
  const [isDownloaded, setIsDownloaded] = useState(false);
  const [wasOpened, setWasOpened] = useState(false);

  useEffect(() => {
    if (!getCurrentState || !on || !openUpdateWindow) return;
    // Turns false once the event has arrived or the effect has ended. Otherwise a snapshot taken
    // before the download finished, but delivered after the event, would hide the entry again.
    let acceptsSnapshot = true;
    // Subscribing before asking for the state leaves no gap in which the event could be missed.
    const unsubscribe = on(UpdateEvent.UpdateDownloaded, () => {
      acceptsSnapshot = false;
      setIsDownloaded(true);
    });
    void getCurrentState().then(({ state }) => {
      if (acceptsSnapshot) setIsDownloaded(state === 'Downloaded');
    });
    return () => {
      acceptsSnapshot = false;
      unsubscribe();
    };
  }, [getCurrentState, on, openUpdateWindow]);

  return {
    showUpdateEntrance: isDownloaded,
    showRedDot: isDownloaded && !wasOpened,
    async openUpdateWindow() {
      // Set before the call, so the dot goes out at once and doesn't wait for the window.
      setWasOpened(true);
      await openUpdateWindow?.();
    },
  };
}

export function useUpdateEntrance(updater: UpdateEntranceState): FunctionalItem | undefined {
  const { t } = useTranslation();
  // The item depends only on the download, so it remains after the window was opened; just its dot
  // is gone.
  if (!updater.showUpdateEntrance) return undefined;
  return {
    key: 'update',
    icon: <UpgradeIcon size={16} />,
    title: t('desktop.updater.entrance.readytoinstall'),
    showRedDot: updater.showRedDot,
    onClick: () => void updater.openUpdateWindow(),
  };
}
