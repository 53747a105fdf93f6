import type { EngineController } from '../../engine/index.ts';
import { IS_MOBILE, IS_TOUCH_DEVICE } from '../../engine/platform.ts';
import { isPlainObject, type Selection } from '../../model/index.ts';
import type { MenuEntry } from '../contextMenu/contextMenu.ts';

export type HandleType = 'start' | 'end';

export type MenuPlacement = 'auto' | 'top' | 'bottom';

/** The settings under `ostrandMobile`. */
export interface MobileOptions {
  /** Does what an entry of the menu says, instead of the editor. */
  onContextMenuClick?: (entry: MenuEntry, controller: EngineController) => void;
  contextMenu?: { placement?: MenuPlacement; disableCollisionDetection?: boolean };
  /** For applications that bring handles of their own. */
  disabled?: boolean;
  /** Whether the handles beside a picture show a bar. */
  showEdgeBars?: boolean;
}

export function getMobileOptions(configs: Readonly<Record<string, unknown>>): MobileOptions {
  const { ostrandMobile } = configs;
  return isPlainObject(ostrandMobile) ? ostrandMobile : {};
}

export interface MobileSlice {
  /** The selection that the menu belongs to. */
  focusedSelection: Selection | null;
  contextMenuVisible: boolean;
  edgeRef: Record<HandleType, { current: Element | null }>;
  setContextMenuVisible(isVisible: boolean): void;
  /** While a finger moves one of its ends. */
  draggingSelection: Selection | null;
  /** Whether a finger or a pen selected last. A mouse needs no handles. */
  isTouched: boolean;
}

declare module '../../engine/StateMachine.ts' {
  interface ControllerState {
    mobile?: MobileSlice;
  }
}

export function updateMobileState(
  controller: EngineController,
  changes: Partial<MobileSlice>,
): void {
  controller.setState(({ mobile }) => (mobile ? { mobile: { ...mobile, ...changes } } : {}));
}

export const createMobileState = (
  setContextMenuVisible: MobileSlice['setContextMenuVisible'],
): MobileSlice => ({
  focusedSelection: null,
  contextMenuVisible: false,
  edgeRef: { start: { current: null }, end: { current: null } },
  setContextMenuVisible,
  draggingSelection: null,
  isTouched: IS_MOBILE,
});

/** Many laptops have a touch screen, too. There it counts what has selected the text. */
export const isUsedByTouch = (controller: EngineController): boolean =>
  controller.getState().mobile?.isTouched ?? (IS_MOBILE || IS_TOUCH_DEVICE);

export const getDraggingSelection = (controller: EngineController): Selection | null =>
  controller.getState().mobile?.draggingSelection ?? null;

export const isDisabled = ({ configs }: EngineController): boolean =>
  getMobileOptions(configs).disabled ?? false;

export const getShouldRenderHandles = (controller: EngineController): boolean =>
  !isDisabled(controller) && (controller.getState().mobile?.isTouched ?? false);

export const getShouldRenderH5Controls = ({ configs }: EngineController): boolean =>
  getMobileOptions(configs).showEdgeBars ?? true;

export function showMobileMenu(controller: EngineController): void {
  const { selection: focusedSelection } = controller.value;
  updateMobileState(controller, { focusedSelection, contextMenuVisible: true });
}
