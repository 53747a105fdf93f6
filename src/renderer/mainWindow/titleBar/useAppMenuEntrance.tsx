/*
 * Turns the application menu into a header item: it loads the entries over the bridge, follows
 * their changes and sends the key of a chosen entry back. The menu is empty until the first
 * entries arrive.
 */
import { MoreIcon } from 'corvane-component';
import { useEffect, useState } from 'react';
import type { AppMenuEntry } from '#common/bridge/appMenu.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { FunctionalItem } from '#web/modules/shell/index.ts';
import { norvo } from '../../norvo.ts';

/** The application menu, which a window without a frame has no menu bar for. */
export function useAppMenuEntrance(): FunctionalItem {
  const { t } = useTranslation();
  const [entries, setEntries] = useState<readonly AppMenuEntry[]>([]);

  useEffect(() => {
    // Turns false with the first event or on unmount. A snapshot that arrives after an event may
    // be older and would bring back outdated entries.
    let acceptsSnapshot = true;
    // Subscribed before the request, so that a change during the request isn't missed.
    const unsubscribe = norvo.appMenu.on('entriesChanged', (_event, changed) => {
      acceptsSnapshot = false;
      setEntries(changed);
    });
    void norvo.appMenu.getEntries().then((current) => {
      if (acceptsSnapshot) setEntries(current);
    });
    return () => {
      acceptsSnapshot = false;
      unsubscribe();
    };
  }, []);

  return {
    key: 'appMenu',
    title: t('desktop.menu'),
    icon: <MoreIcon />,
    menu: entries.map((entry) =>
      entry.type === 'separator'
        ? { type: 'divider' }
        : {
            key: entry.key,
            label: entry.label,
            onClick: () => void norvo.appMenu.activate(entry.key),
          },
    ),
  };
}
