/*
 * Renders a navigation tree and handles clicks, keys and focus at its root element instead of in
 * each row. Expansion comes in through props and is projected into nodes that keep their identity
 * where nothing changed, so memoised items can skip rendering. Selection, focus and drag marks
 * bypass React: items register their elements through the host, and the marks are written straight
 * into those. Events are traced to a node by occurrence id and end in the caller's callbacks or in
 * a move of the focus.
 */
import {
  type FocusEvent,
  type KeyboardEvent,
  type MouseEvent,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { type TreeDropHandlers, useTreeDrag } from '../drag/useTreeDrag.ts';
import type { NavigationTreeModel, NavigationTreeNode } from '../model/treeNode.ts';
import { useNavigationTreeExpansionProjection } from './expansionProjection.ts';
import { type TreeSelection, useNavigationTreeSelectionProjection } from './selectionProjection.ts';
import { type RowRenderers, type TreeItemHost, TreeItems } from './TreeItem.tsx';
import { TreeMarks } from './TreeMarks.ts';
import { findEventRow, getItemRow, keepInView } from './treeDom.ts';
import { resolveTreeKey } from './treeKeys.ts';
import { TreeRoot } from './treeStyles.ts';

export interface NavigationTreeProps {
  label: string;
  model: NavigationTreeModel;
  expandedKeys: ReadonlySet<string>;
  selection: TreeSelection;
  /** A new object re-renders every row. */
  renderers: RowRenderers;
  dropHandlers: TreeDropHandlers;
  onExpandedChange: (occurrenceId: string, isExpanded: boolean) => void;
  onActivate: (node: NavigationTreeNode) => void;
  onStartRename: (node: NavigationTreeNode) => void;
  onOpenMenu: (node: NavigationTreeNode, row: Element) => void;
}

export function NavigationTree(props: NavigationTreeProps) {
  const { model, expandedKeys, selection, renderers, onExpandedChange } = props;
  const element = useRef<HTMLDivElement>(null);
  // Created once per mounted tree, because it holds the registered elements and the current tab
  // stop.
  const [marks] = useState(() => new TreeMarks());
  const isUserChange = useRef(false);
  // Without a dependency list this runs after each commit of the tree, so the flag lasts from a
  // user's action to the next commit. Groups read it while rendering, and a later change from
  // elsewhere then opens without a slide.
  useEffect(() => {
    isUserChange.current = false;
  });
  const roots = useNavigationTreeExpansionProjection(model.roots, expandedKeys);
  const applySelection = useNavigationTreeSelectionProjection(selection, marks.itemsByOccurrenceId);
  useTreeDrag(element, marks, {
    ...props.dropHandlers,
    model,
    onExpand: (occurrenceId) => setExpanded(occurrenceId, true),
  });
  const { selectedOccurrenceId, highlightedOccurrenceId = '' } = selection;
  // Any commit may have removed the tab stop, so it is checked each time. The highlighted item is
  // preferred as the replacement.
  useLayoutEffect(() => marks.ensureTabStop(highlightedOccurrenceId));
  // Reads the highlight at the time of the call, so a move of the highlight alone does not restart
  // the scrolling below.
  const getHighlightedRow = useEffectEvent(() =>
    getItemRow(marks.itemsByOccurrenceId.get(highlightedOccurrenceId)),
  );
  useEffect(() => {
    if (!element.current || !selectedOccurrenceId) return;
    return keepInView(element.current, () => getHighlightedRow());
  }, [selectedOccurrenceId]);

  // Items are memoised on this object and their ref callbacks depend on it. A new one renders them
  // again and registers their elements anew.
  const host = useMemo<TreeItemHost>(
    () => ({
      ...renderers,
      register(occurrenceId, item, parentOccurrenceId) {
        // The selection's own effect runs only when the selection changes, so an item that mounts
        // later gets its marks here.
        applySelection(occurrenceId, item);
        return marks.register(occurrenceId, item, parentOccurrenceId);
      },
      isUserChange: () => isUserChange.current,
    }),
    [renderers, marks, applySelection],
  );

  function setExpanded(occurrenceId: string, isExpanded: boolean) {
    // Set before the callback, because the groups ask for it during the render that follows.
    // Expanding during a drag comes through here too and slides as well.
    isUserChange.current = true;
    onExpandedChange(occurrenceId, isExpanded);
  }
  const toggle = ({ occurrenceId }: NavigationTreeNode) =>
    setExpanded(occurrenceId, !expandedKeys.has(occurrenceId));
  function activate(node: NavigationTreeNode) {
    // A section has no target of its own, so it folds and is not reported as activated.
    if (node.kind === 'section') return toggle(node);
    isUserChange.current = true;
    props.onActivate(node);
  }

  /** Undefined for events from a row's own controls. */
  const findItemNode = ({ target }: { target: EventTarget }) =>
    target instanceof HTMLElement
      ? model.nodesByOccurrenceId.get(target.dataset.occurrenceId ?? '')
      : undefined;

  function handleClick(event: MouseEvent) {
    const { target } = event;
    const node = model.nodesByOccurrenceId.get(findEventRow(event)?.occurrenceId ?? '');
    // The expand toggle is a span, so this test for a row's own controls lets it through to the
    // next line.
    if (!node || !(target instanceof Element) || target.closest('button, input')) return;
    if (target.closest('[data-expand-toggle]')) toggle(node);
    else activate(node);
  }

  function handleKey(event: KeyboardEvent) {
    const node = findItemNode(event);
    // Shift is let through, because Shift+F10 opens the menu.
    if (!node || event.ctrlKey || event.metaKey || event.altKey) return;
    const { occurrenceId } = node;
    const command = resolveTreeKey(roots, occurrenceId, event);
    if (!command) return;
    // Only a key that gave a command is consumed; an arrow key would otherwise scroll the sidebar
    // as well.
    event.preventDefault();
    event.stopPropagation();
    // Focus that came from a click may show no ring, so a handled key turns it on.
    marks.setFocusVisible(occurrenceId);

    const row = getItemRow(marks.itemsByOccurrenceId.get(occurrenceId));
    // The id is undefined when there is nowhere to go, such as below the last row, and the focus
    // then stays.
    if (command.type === 'focus') marks.focus(command.occurrenceId);
    else if (command.type === 'activate') activate(node);
    else if (command.type === 'rename') props.onStartRename(node);
    else if (command.type === 'menu') row && props.onOpenMenu(node, row);
    else setExpanded(occurrenceId, command.type === 'expand');
  }

  function handleFocus(event: FocusEvent) {
    const occurrenceId = findItemNode(event)?.occurrenceId;
    if (occurrenceId === undefined) return;
    // The tree has one tab stop, so Tab comes back to the item that was focused last.
    marks.setTabStop(occurrenceId);
    if (event.target.matches(':focus-visible')) marks.setFocusVisible(occurrenceId);
  }

  return (
    <TreeRoot
      ref={element}
      role="tree"
      aria-label={props.label}
      onClick={handleClick}
      onKeyDown={handleKey}
      onFocus={handleFocus}
      onBlur={() => marks.setFocusVisible(undefined)}
    >
      <TreeItems nodes={roots} level={1} host={host} />
    </TreeRoot>
  );
}
