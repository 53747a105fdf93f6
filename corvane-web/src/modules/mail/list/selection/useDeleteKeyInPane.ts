import { useDeleteKey } from '../../shared/useDeleteKey.ts';

/** Marks the reading pane that belongs to a list, with the id of the open item. */
export const openItemAttribute = 'data-open-item-id';

/**
 * What has the focus when nothing else does, such as after a click on the tab. Dialogs and menus are
 * outside of the tab.
 */
const restingPlaces = '[role="tabpanel"], [role="tabpanel"] [tabindex="-1"]:not([role], button, a)';

/**
 * Serves the Delete key while the focus is in the open mail, or nowhere in particular, instead of in the
 * list. Calls back with the id of the item that the pane shows, or without one.
 */
export function useDeleteKeyInPane(
  onDelete: (shownId: string | null | undefined, event: KeyboardEvent) => void,
): void {
  useDeleteKey((target, event) => {
    const pane = target.closest(`[${openItemAttribute}]`);
    if (pane) onDelete(pane.getAttribute(openItemAttribute), event);
    else if (target.matches(restingPlaces)) onDelete(undefined, event);
  });
}
