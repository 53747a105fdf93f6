/*
 * Answers small questions for the view: which action a key event triggers, whether there is
 * something to copy, which changes may be held back, and what a user has set for a node. The
 * functions only read the controller and the document; the one state kept here is the list of
 * compiled hotkeys for each controller.
 */
import {
  type Action,
  createHotkeyTest,
  type EngineController,
  type HotkeyTest,
  type KeyPress,
} from '../../engine/index.ts';
import { IS_MAC } from '../../engine/platform.ts';
import { type Data, type Document, Element, isPlainObject, type Node } from '../../model/index.ts';
import { getRawController } from '../rawController.ts';

interface CompiledHotkey {
  isHot: HotkeyTest;
  action: Action;
}

/**
 * Filled at a controller's first key event and reused from then on. The weak keys let a list go
 * together with its controller.
 */
const compiledHotkeys = new WeakMap<EngineController, readonly CompiledHotkey[]>();

function getCompiledHotkeys(observed: EngineController): readonly CompiledHotkey[] {
  // The raw controller is the key, so an observed one finds the same list.
  const controller = getRawController(observed);
  const known = compiledHotkeys.get(controller);
  if (known) return known;
  const compiled = controller.getHotkeys().map(({ hotkey, when, action }): CompiledHotkey => {
    // An object with `mac` is a choice by platform; anything else holds for every platform.
    const combinations =
      typeof hotkey === 'object' && 'mac' in hotkey ? hotkey[IS_MAC ? 'mac' : 'win'] : hotkey;
    const test = createHotkeyTest(combinations);
    // `when` is asked anew at each matching event, and a hotkey without it counts as allowed.
    return { isHot: (event) => test(event) && (when?.(controller) ?? true), action };
  });
  compiledHotkeys.set(controller, compiled);
  return compiled;
}

/** The action of the first registered hotkey that the event matches. */
export function getHotkeyAction(controller: EngineController, event: KeyPress): Action | null {
  // The order of registration decides, but a hotkey whose `when` refuses lets a later one match.
  return getCompiledHotkeys(controller).find(({ isHot }) => isHot(event))?.action ?? null;
}

/** Whether there is anything to copy: a range, or the mention or picture at the caret. */
export function isValidCopyOrCut(controller: EngineController): boolean {
  const { document, selection } = controller.value;
  if (selection.isExpanded) return true;
  const parent = document.getParent(selection.focus.key);
  return parent !== undefined && Boolean(controller.query('isVoid', parent));
}

export interface PendingConfig {
  input: boolean;
  selection: boolean;
  setNode: boolean;
}

export function normalizePendingConfig(config?: boolean | Partial<PendingConfig>): PendingConfig {
  // A boolean sets all three switches, while an object turns on just what it names: { input: true
  // } leaves selection and setNode off, and no config leaves all off.
  const isOn = (name: keyof PendingConfig) =>
    typeof config === 'object' ? (config[name] ?? false) : (config ?? false);
  return { input: isOn('input'), selection: isOn('selection'), setNode: isOn('setNode') };
}

/**
 * Gives an empty record for whatever is missing, so that lookups can be nested without checks.
 */
const getRecord = (value: unknown, key: string): Data => {
  const record = isPlainObject(value) ? value[key] : undefined;
  return isPlainObject(record) ? record : {};
};

/** What a user has set for a node; without such a setting, what the node says itself. */
export function getUserData(
  document: Document,
  node: Node | null | undefined,
  uid: string | undefined,
  key: string,
): unknown {
  if (!(node instanceof Element)) return undefined;
  const { uuid } = node.data;
  if (!uid || typeof uuid !== 'string') return node.data[key];
  // The path is userData, then the user's uid, then the node's uuid, then the key.
  return getRecord(getRecord(document.data.userData, uid), uuid)[key] || node.data[key];
}
