/*
 * Loads the calendars from the host into a map by id, and derives from it the groups that the
 * navigation shows. Loading and reloading are the same function, and a ticket lets only the latest
 * one store its result. Checking a calendar changes the map at once and tells the host afterwards.
 */
import { useStableMethods } from 'corvane-component';
import { VersionMutex } from 'corvane-utils';
import { useMemo, useState } from 'react';
import type { NavCache, NavGroup } from '../model/types.ts';
import type { SharedModelInputs } from './rootTypes.ts';

function groupNavModels(navCache: NavCache): NavGroup[] {
  // Sorted before grouping, because groups come out in the order in which their first entry is
  // met.
  const sorted = [...navCache.values()].sort((a, b) => a.navListSort - b.navListSort);
  return Array.from(
    Map.groupBy(sorted, ({ navListId }) => navListId),
    ([navListId, entries]) => ({
      navListId,
      navListName: entries[0]?.navListName ?? '',
      isCollapsed: false,
      navIds: entries.map(({ navId }) => navId),
    }),
  );
}

/** The user's calendars and which of them are shown. */
export function useCalendarModel({ props }: Pick<SharedModelInputs, 'props'>) {
  const { list } = props.injectApi.calendars;
  const [calendarNavCache, setNavCache] = useState<NavCache>(new Map());
  const [version] = useState(() => new VersionMutex());

  async function load() {
    const ticket = version.update();
    try {
      // A host without `me` adds nothing here. If either call fails, neither result is used and
      // the previous calendars stay.
      const entries = await Promise.all([list.me?.() ?? [], list.users()]);
      if (ticket.isExpired()) return;
      // An id found in both lists keeps the entry from `users`, which comes later.
      setNavCache(new Map(entries.flat().map((navModel) => [navModel.navId, navModel])));
    } catch (error) {
      console.error('The calendars could not be loaded.', error);
    }
  }

  const viewMethod = useStableMethods({
    init: load,
    reload: load,
    toggleNavChecked(navId: string, checked: boolean) {
      const navModel = calendarNavCache.get(navId);
      // An unknown id is ignored, and the host isn't called.
      if (!navModel) return;
      const changed = { ...navModel, checked };
      // Built from the latest map, so several toggles before a render don't undo each other.
      setNavCache((cache) => new Map(cache).set(navId, changed));
      list.update?.(navId, changed).catch((error: unknown) => {
        console.error('The calendar could not be updated.', error);
      });
    },
  });

  const calendarNavList = useMemo(() => groupNavModels(calendarNavCache), [calendarNavCache]);
  return { viewData: { calendarNavCache, calendarNavList }, viewMethod };
}
