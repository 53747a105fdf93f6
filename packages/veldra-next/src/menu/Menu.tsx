/*
 * Renders a menu as nested levels that share one path of active keys. Menu holds the path as
 * state; a MenuLevel takes the first key as its own and hands the rest to the level in its open
 * submenu. Changes travel the other way: a submenu's path and chosen keys get the open item's key
 * put in front on their way up. The focus stays on a level's list, not on its rows, so the active
 * row is told by aria-activedescendant and a data attribute.
 */
import {
  type ComponentProps,
  type KeyboardEvent,
  type ReactNode,
  useEffect,
  useId,
  useRef,
  useState,
} from 'react';
import { styled } from 'styled-components';
import { Check20, RightEnter20 } from '../icons/index.ts';
import { AnchoredLayer } from '../popup/AnchoredLayer.tsx';
import { mergeRestProps, spreadRestProps } from '../props/mergeProps.ts';
import { COLORS } from '../theme/colors.ts';
import { BORDER_RADIUS } from '../theme/tokens.ts';
import {
  type ActiveChangeOrigin,
  createActiveChange,
  type MenuPath,
} from './createActiveChange.ts';
import { loopNested, type MenuEntry, type MenuItem, type MenuMarker } from './loopNested.ts';
import { useFocusTarget } from './useFocusTarget.ts';

/** How long the pointer rests on another item before an open submenu gives way to it. */
const submenuDelayMs = 150;

/**
 * There is no outline because the highlighted row shows where the keyboard is, while the list
 * itself has the focus.
 */
const List = styled.div`
  box-sizing: border-box;
  min-width: 160px;
  padding: 4px;
  color: ${COLORS.Text_1};
  font-size: 14px;
  line-height: 20px;
  outline: none;
  user-select: none;
`;

const Row = styled.div`
  display: flex;
  align-items: center;
  gap: 8px;
  padding: 6px 8px;
  border-radius: ${BORDER_RADIUS.MEDIUM};

  > span {
    flex: 1;
    min-width: 0;
    overflow-wrap: anywhere;
  }

  > svg {
    flex: none;
    color: ${COLORS.Text_2};
  }

  &[data-active] {
    background: ${COLORS.Fill_Hover};
  }

  &[data-danger] {
    color: ${COLORS.Danger};
  }

  &[aria-disabled='true'] {
    opacity: 0.5;
  }
`;

const Divider = styled.div`
  height: 1px;
  margin: 4px 8px;
  background: ${COLORS.Line};
`;

const GroupTitle = styled.div`
  padding: 6px 8px 2px;
  color: ${COLORS.Text_3};
  font-size: 12px;
  line-height: 18px;
`;

/**
 * Told apart by which property is there. Markers stay among the rows for drawing, and toItems
 * drops them for everything that deals with choosing.
 */
type MenuRow = { item: MenuItem } | { marker: MenuMarker };

/**
 * An empty list counts as no submenu, so such an item is chosen like a plain one.
 */
const hasSubmenu = ({ items }: MenuItem) => items !== undefined && items.length > 0;
/**
 * The text is also the key, so equal texts in one list would clash; give those items keys of their
 * own.
 */
const textToItem = (text: string): MenuItem => ({ key: text, title: text });

/**
 * Groups are flattened into the list, but a submenu's entries stay inside their item until its own
 * level reads them.
 */
function toRows(entries: readonly MenuEntry[], convertText: (text: string) => MenuItem) {
  const rows: MenuRow[] = [];
  loopNested(
    entries,
    (item) => rows.push({ item }),
    (marker) => rows.push({ marker }),
    convertText,
  );
  return rows;
}

const toItems = (rows: readonly MenuRow[]) =>
  rows.flatMap((row) => ('item' in row ? [row.item] : []));

interface LevelProps extends Omit<ComponentProps<'div'>, 'onSelect'> {
  entries: readonly MenuEntry[];
  /**
   * Relative to this level. For ['Tone', 'Formal'] the first level has Tone active, and its
   * submenu gets ['Formal'].
   */
  path: MenuPath;
  setPath: (path: MenuPath) => void;
  onSelect: (path: string[]) => void;
  convertText: (text: string) => MenuItem;
  keyboard: boolean;
  selectedKey?: string;
  /** Closes a submenu, and returns the focus to the menu above. */
  onLeave?: () => void;
}

function MenuLevel({
  entries,
  path,
  setPath,
  onSelect,
  convertText,
  keyboard,
  selectedKey,
  onLeave,
  ...rest
}: LevelProps) {
  const list = useRef<HTMLDivElement>(null);
  const [targetId, focusTarget, focusOwner] = useFocusTarget(list, keyboard);
  // Keys are unique within a list at best, so the prefix keeps the element ids of different levels
  // and menus apart.
  const idPrefix = useId();
  const getItemId = (key: string) => `${idPrefix}-${key}`;
  const rows = toRows(entries, convertText);
  const items = toItems(rows);
  const [activeKey] = path;
  const active = items.find(({ key }) => key === activeKey);
  // The length of the path decides, not its second value: ['Tone', undefined] shows the submenu
  // with nothing active in it. A key that is no longer among the items opens nothing.
  const openItem = active && path.length > 1 && hasSubmenu(active) ? active : undefined;
  const onActiveChange = createActiveChange({ items, hasSubmenu, path, setPath, focusOwner });

  const hoverTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // The reference is also emptied, because point takes a value in it as a sign that a wait is
  // running.
  const stopWaiting = () => {
    clearTimeout(hoverTimer.current);
    hoverTimer.current = undefined;
  };
  // Without this, a wait could still change the path after the level is gone.
  useEffect(() => () => clearTimeout(hoverTimer.current), []);
  const changeByMouse = (key: string | undefined) => onActiveChange(key, { from: 'mouse' });
  // Runs on every mouse move over a row, so it returns early when nothing would change. A running
  // wait isn't started anew, or a pointer in slow motion would never get its item. Without an open
  // submenu the change comes at once.
  const point = (item: MenuItem) => {
    if (item.isDisabled) return;
    const isSettled = item === active && (openItem !== undefined || !hasSubmenu(item));
    if (isSettled || hoverTimer.current !== undefined) return;
    if (!openItem) return changeByMouse(item.key);
    // The pointer may only cross this item on its way to the submenu.
    hoverTimer.current = setTimeout(() => {
      stopWaiting();
      changeByMouse(item.key);
    }, submenuDelayMs);
  };

  // Makes the first enabled entry active, so that Enter works right away. If all are disabled, the
  // second key is undefined, and the submenu opens all the same.
  const openSubmenu = (item: MenuItem) => {
    const first = toItems(toRows(item.items ?? [], convertText)).find((sub) => !sub.isDisabled);
    focusTarget(() => setPath([item.key, first?.key]));
  };
  const choose = (item: MenuItem) => {
    if (item.isDisabled) return;
    if (hasSubmenu(item)) openSubmenu(item);
    else onSelect([item.key]);
  };

  const keyboardOrigin: ActiveChangeOrigin = { from: 'keyboard' };
  const enabled = items.filter(({ isDisabled }) => !isDisabled);
  // Does nothing without an item, which covers a menu with no enabled entries and a letter that
  // matches none.
  const activate = (item: MenuItem | undefined) => {
    if (!item) return;
    onActiveChange(item.key, keyboardOrigin);
    document.getElementById(getItemId(item.key))?.scrollIntoView({ block: 'nearest' });
  };
  // -1 when nothing is active, a value that the arrow keys and findByText count on.
  const position = active ? enabled.indexOf(active) : -1;
  // Begins behind the active item and ends with it, so the same letter steps through all matches.
  // With position 1 of 4 the order is 2, 3, 0, 1. Titles that aren't strings are passed over.
  const findByText = (start: string) =>
    [...enabled.slice(position + 1), ...enabled.slice(0, position + 1)].find(
      ({ key, title = key }) =>
        typeof title === 'string' && title.toLowerCase().startsWith(start.toLowerCase()),
    );
  const handleKey = (event: KeyboardEvent<HTMLElement>) => {
    // Keys in an open submenu are its own.
    if (event.target !== event.currentTarget) return;
    // Leaves shortcuts to the browser and the page.
    if (event.ctrlKey || event.metaKey || event.altKey) return;
    const { key } = event;
    // From the last item the remainder leads back to 0, and from -1 the first item follows.
    // ArrowUp needs its own case for -1, as -2 would give the last but one.
    if (key === 'ArrowDown') activate(enabled[(position + 1) % enabled.length]);
    else if (key === 'ArrowUp') activate(enabled.at(position < 0 ? -1 : position - 1));
    else if (key === 'Home') activate(enabled[0]);
    else if (key === 'End') activate(enabled.at(-1));
    else if (key === 'ArrowRight' && active && hasSubmenu(active)) openSubmenu(active);
    else if (key === 'ArrowLeft' && onLeave) onLeave();
    else if ((key === 'Enter' || key === ' ') && active) choose(active);
    else if (key.length === 1 && key !== ' ') activate(findByText(key));
    else return;
    // Reached only by keys that were used; others returned above and keep their effect. Arrows and
    // Space would otherwise scroll the page.
    event.preventDefault();
    event.stopPropagation();
  };

  const renderMarker = (marker: MenuMarker, index: number): ReactNode =>
    marker[0] === 'divider' ? (
      <Divider key={`marker-${index}`} role="separator" />
    ) : (
      <GroupTitle key={`marker-${index}`} role="presentation">
        {marker[1]}
      </GroupTitle>
    );

  return (
    <List
      ref={list}
      role="menu"
      tabIndex={onLeave ? -1 : 0}
      aria-activedescendant={activeKey === undefined ? undefined : getItemId(activeKey)}
      {...mergeRestProps(rest, 'vlx-menu', undefined, {
        onKeyDown: handleKey,
        // Stops the wait first, or it would make an item active after the pointer has left. An
        // open submenu survives the change to undefined.
        onMouseLeave: () => {
          stopWaiting();
          changeByMouse(undefined);
        },
        onFocus: ({ target, currentTarget }: { target: Element; currentTarget: Element }) => {
          // Whoever comes by keyboard can press Enter at once.
          const isByKeyboard = target === currentTarget && target.matches(':focus-visible');
          // An item that openSubmenu has already made active is kept.
          if (isByKeyboard && activeKey === undefined) activate(enabled[0]);
        },
      })}
    >
      {rows.map((row, index) => {
        if ('marker' in row) return renderMarker(row.marker, index);
        const { item } = row;
        const isSubmenu = hasSubmenu(item);
        return (
          <Row
            key={item.key}
            id={getItemId(item.key)}
            role="menuitem"
            aria-disabled={item.isDisabled}
            aria-haspopup={isSubmenu ? 'menu' : undefined}
            aria-expanded={isSubmenu ? item === openItem : undefined}
            data-active={item === active || undefined}
            data-danger={item.isDanger || undefined}
            {...spreadRestProps(rest, item.key)}
            onMouseMove={() => point(item)}
            onMouseLeave={stopWaiting}
            onClick={() => choose(item)}
          >
            {item.icon}
            <span>{item.title ?? item.key}</span>
            {isSubmenu && <RightEnter20 size={16} />}
            {item.key === selectedKey && <Check20 size={16} />}
          </Row>
        );
      })}
      {openItem && (
        <AnchoredLayer
          key={openItem.key}
          getTrigger={() => document.getElementById(getItemId(openItem.key))}
          placement="rightTop"
          placementOffset={[2, -4]}
          onClose={() => setPath([openItem.key])}
          onMouseMove={stopWaiting}
        >
          <MenuLevel
            id={targetId}
            aria-label={typeof openItem.title === 'string' ? openItem.title : openItem.key}
            entries={openItem.items ?? []}
            path={path.slice(1)}
            setPath={(next) => setPath([openItem.key, ...next])}
            onSelect={(keys) => onSelect([openItem.key, ...keys])}
            onLeave={() => focusOwner(() => setPath([openItem.key]))}
            convertText={convertText}
            keyboard={keyboard}
          />
        </AnchoredLayer>
      )}
    </List>
  );
}

/**
 * The onSelect of a div handles text selection, so it's left out to give the name to the choice of
 * an item.
 */
export interface MenuProps extends Omit<ComponentProps<'div'>, 'onSelect'> {
  items: readonly MenuEntry[];
  /** Gets the keys from the first level down to the chosen item. */
  onSelect?: (path: string[]) => void;
  /** Makes an item of a text among the entries. */
  convertText?: (text: string) => MenuItem;
  /** Whether the menu may take the focus. */
  keyboard?: boolean;
  /** The item that shows as the current choice. */
  selectedKey?: string;
}

/** A menu with groups and submenus. Shown in a `Popover`, it takes the focus from the trigger. */
export function Menu({
  items,
  onSelect,
  convertText = textToItem,
  keyboard = true,
  ...rest
}: MenuProps) {
  // One entry without a key: nothing is active and no submenu is open.
  const [path, setPath] = useState<MenuPath>([undefined]);
  return (
    <MenuLevel
      {...rest}
      entries={items}
      path={path}
      setPath={setPath}
      onSelect={(keys) => onSelect?.(keys)}
      convertText={convertText}
      keyboard={keyboard}
    />
  );
}
