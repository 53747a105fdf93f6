import { useEffect, useState } from 'react';
import { UpdateEvent, type UpdaterSnapshot } from '#common/bridge/updater.ts';
import { norvo } from '../../norvo.ts';

/** The updater's state, read again after each of its events. */
export function useUpdaterSnapshot(): UpdaterSnapshot | undefined {
  const [snapshot, setSnapshot] = useState<UpdaterSnapshot>();
  useEffect(() => {
    const refresh = () => void norvo.updater.getCurrentState().then(setSnapshot);
    const subscriptions = Object.values(UpdateEvent).map((name) => norvo.updater.on(name, refresh));
    refresh();
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe();
    };
  }, []);
  return snapshot;
}
