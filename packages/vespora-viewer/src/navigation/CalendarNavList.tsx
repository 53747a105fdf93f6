/*
 * Draws the sidebar list of calendars and passes clicks on it to the shared calendar model.
 * `useNavListModel` narrows that model to a cache, the ordered groups and one toggle method, which
 * pass down as props through `NavList` to `CalendarFolder`. Groups hold only ids, so each row
 * looks its own entry up in the cache. Nothing is stored here: a click reports the wanted state
 * upwards, and the row changes once the shared model supplies new data.
 */
import { focusRingCss, resetNativeButtonCss, textEllipsisCss } from 'corvane-component';
import { useMemo } from 'react';
import { styled } from 'styled-components';
import { KitIcon } from '../KitIcon.tsx';
import { getNavColor } from '../model/colors.ts';
import { CalendarNavType } from '../model/enums.ts';
import type { NavCache, NavGroup } from '../model/types.ts';
import { useSharedModels } from '../root/AppContext.ts';
import { PureCheckbox } from './PureCheckbox.tsx';

type ToggleNavChecked = (navId: string, checked: boolean) => void;

const Section = styled.section`
  & + & {
    margin-top: 8px;
  }

  .calendar-nav-sections-folded {
    display: none;
  }
`;

const SectionHeader = styled.div`
  display: flex;
  align-items: center;
  justify-content: space-between;
  padding: 4px 6px;
  color: var(--dt-color-text-secondary);
  font-size: var(--dt-font-size-s);
  font-weight: 600;
`;

const Folder = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: flex;
  align-items: center;
  gap: 8px;
  width: 100%;
  height: 32px;
  padding-inline: 4px;
  border-radius: var(--dt-radius-secondary);

  &:hover {
    background: var(--dt-color-background-hover-primary);
  }
`;

const FolderName = styled.span`
  ${textEllipsisCss}
`;

function useNavListModel() {
  const { viewData, viewMethod } = useSharedModels().calendarHook;
  return {
    viewData: { navCache: viewData.calendarNavCache, navList: viewData.calendarNavList },
    viewMethod: { toggleNavChecked: viewMethod.toggleNavChecked },
  };
}

/** The user's calendars in groups, each with a checkbox that shows or hides its events. */
export function CalendarNavList() {
  const { viewData, viewMethod } = useNavListModel();
  return (
    <div>
      {viewData.navList.map((group) => (
        <NavList
          key={group.navListId}
          navList={group}
          navCache={viewData.navCache}
          {...viewMethod}
        />
      ))}
    </div>
  );
}

/**
 * Folding a group only hides its rows with the class that `Section` sets to `display: none`. They
 * stay mounted, so a fold leaves the component state under them intact.
 */
function NavList({
  navList,
  navCache,
  toggleNavChecked,
}: {
  navList: NavGroup;
  navCache: NavCache;
  toggleNavChecked: ToggleNavChecked;
}) {
  const { navListName, isCollapsed, navIds } = navList;
  return (
    <Section aria-label={navListName}>
      <SectionHeader>
        {navListName}
        <KitIcon kind={isCollapsed ? 'icon_act_open' : 'icon_act_close'} width={12} />
      </SectionHeader>
      <div className={isCollapsed ? 'calendar-nav-sections-folded' : undefined}>
        {navIds.map((navId) => (
          <CalendarFolder
            key={navId}
            navId={navId}
            navCache={navCache}
            onFolderClick={toggleNavChecked}
          />
        ))}
      </div>
    </Section>
  );
}

function CalendarFolder({
  navId,
  navCache,
  onFolderClick,
}: {
  navId: string;
  navCache: NavCache;
  onFolderClick: ToggleNavChecked;
}) {
  // An id can be listed in a group without having an entry in the cache, in which case this is
  // undefined.
  const navModel = navCache.get(navId);
  // Hooks must run on every render, so this comes before the early return and tolerates a missing
  // entry. Keeping one style object per entry lets the memoized `PureCheckbox` skip renders; an
  // object built inline would differ each time.
  const checkboxStyle = useMemo(() => navModel && { color: getNavColor(navModel) }, [navModel]);
  // Covers two cases at once: an id without a cache entry, and an entry of another type. After it,
  // `navModel` is known to be defined.
  if (navModel?.type !== CalendarNavType.NORMAL) return null;
  return (
    <Folder
      type="button"
      role="checkbox"
      aria-checked={navModel.checked}
      title={navModel.name}
      onClick={() => onFolderClick(navId, !navModel.checked)}
    >
      <PureCheckbox checked={navModel.checked} checkboxStyle={checkboxStyle} />
      <FolderName>{navModel.name}</FolderName>
    </Folder>
  );
}
