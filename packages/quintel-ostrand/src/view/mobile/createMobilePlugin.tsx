/*
 * Builds the plug-in that adds touch selection to the editor. It creates the mobile state in the
 * controller's store, paints the bars along with each local selection, and renders the dots and
 * the menu after the editable. The latter are loaded on demand, and the editor works without them
 * until they arrive. The context menu plug-in is its base, and its entries are those the mobile
 * menu offers.
 */
import { type ComponentType, cloneElement, isValidElement, lazy, Suspense } from 'react';
import type { Plugin } from '../../engine/index.ts';
import type { AppearanceRecord } from '../caret/appearances.ts';
import { createContextMenuPlugin } from '../contextMenu/createContextMenuPlugin.ts';
import {
  createMobileState,
  getDraggingSelection,
  getMobileOptions,
  isDisabled,
  type MobileOptions,
  updateMobileState,
} from './mobileState.ts';
import type { DotAndMenuProps } from './SelectionDotAndMenu.tsx';
import { SelectionWidgets } from './SelectionWidgets.tsx';

export const ACTION_CLEAR_MOBILE_MENU = 'mobile:clearMenu';

/** Applications include the plug-in everywhere, and most devices have no touch screen. */
const SelectionDotAndMenu = lazy<ComponentType<DotAndMenuProps>>(async () => {
  // A rejected import would throw while rendering and could take the editor down with it. The
  // empty component is then kept by lazy, so loading isn't tried again until the page is reloaded.
  try {
    return { default: (await import('./SelectionDotAndMenu.tsx')).SelectionDotAndMenu };
  } catch (error) {
    // The text can be edited without handles, too.
    console.warn(error);
    return { default: () => null };
  }
});

/**
 * Suspense has no fallback, so nothing stands in for the dots and the menu while they load, and
 * the editable itself is outside and doesn't wait.
 */
const createRenderEditable =
  ({
    onContextMenuClick,
    contextMenu = {},
  }: MobileOptions): NonNullable<Plugin['renderEditable']> =>
  (_, controller, next) => (
    <>
      {next()}
      <Suspense>
        <SelectionDotAndMenu
          controller={controller}
          {...(onContextMenuClick && { onContextMenuClick })}
          contextMenuPlacement={contextMenu.placement ?? 'auto'}
          disableContextMenuCollisionDetection={contextMenu.disableCollisionDetection ?? false}
        />
      </Suspense>
    </>
  );

const createRenderSelectionWidgets =
  (): NonNullable<Plugin['renderSelectionWidgets']> =>
  ({ appearance }, controller, next) => {
    // Other users' selections get no bars, but the remaining plug-ins still paint them through
    // next.
    const record = appearance as AppearanceRecord;
    return (
      <>
        {!isDisabled(controller) && !record.isRemote && (
          <SelectionWidgets controller={controller} record={record} />
        )}
        {next()}
      </>
    );
  };

/**
 * Handles and a menu for selecting with a finger. The settings are those under `ostrandMobile` in the
 * editor's `configs`.
 */
export function createMobilePlugin(configs: Readonly<Record<string, unknown>> = {}): Plugin {
  const options = getMobileOptions(configs);
  // The context menu plug-in is spread first, so that the members below replace those of the same
  // name.
  return {
    ...createContextMenuPlugin(),
    models: [],

    // Clears the menu's selection only if there is one, which spares the store a needless update.
    // The action is passed on in either case.
    onAction({ type }, controller, next) {
      const isShown = controller.getState().mobile?.focusedSelection != null;
      if (type === ACTION_CLEAR_MOBILE_MENU && isShown) {
        updateMobileState(controller, { focusedSelection: null });
      }
      return next();
    },

    renderEditable: createRenderEditable(options),

    renderCaret(_, controller, next) {
      const caret = next();
      if (!isValidElement<{ mode?: string }>(caret)) return null;
      // While a dot is dragged, the caret is drawn as a placeholder, since the finger shows where
      // the selection goes.
      const mode = getDraggingSelection(controller) ? 'placeholder' : 'caret';
      return cloneElement(caret, { mode });
    },

    renderSelectionWidgets: createRenderSelectionWidgets(),

    // The callback reads the state when it is called, not when it is made, so it keeps later
    // changes. The copy is shallow: the edge cells stay the same objects, and mounted bars remain
    // registered.
    initControllerStore: (set, get) => ({
      mobile: createMobileState((contextMenuVisible) => {
        const { mobile } = get();
        if (mobile) set({ mobile: { ...mobile, contextMenuVisible } });
      }),
    }),
  };
}
