import { type ReactNode, useEffectEvent, useLayoutEffect, useMemo, useRef } from 'react';
import { createRequiredContext } from '#web/hooks/host/createRequiredContext.ts';
import { LogType, pageTracker } from '../tracking/index.ts';
import type { AppCommand, CommandHandler } from './appCommands.ts';
import {
  createShortcutsController,
  type ShortcutsController,
} from './createShortcutsController.ts';
import { handleShortcutKey, keepLabelsUnselected } from './handleShortcutKey.ts';
import {
  formatKeybinding,
  getShortcutsKeybinding,
  type Keybinding,
  type KeybindingInfo,
  type PrimaryModifierKey,
  type ShortcutContextKey,
} from './keybinding.ts';

export interface ShortcutContext {
  primaryModifierKey: PrimaryModifierKey;
  convertKeyboardShortcutToReadable: (keybinding: Keybinding) => string;
  builtinShortcutMap: Partial<Record<AppCommand, Keybinding>>;
  shortcutsController: ShortcutsController;
}

/** Create one per window. */
export function createShortcutContext(
  primaryModifierKey: PrimaryModifierKey = navigator.userAgent.includes('Mac') ? 'Meta' : 'Control',
): ShortcutContext {
  const builtins = getShortcutsKeybinding({ primaryModifierKey });
  return {
    primaryModifierKey,
    convertKeyboardShortcutToReadable: (binding) => formatKeybinding(binding, primaryModifierKey),
    builtinShortcutMap: Object.fromEntries(builtins.map((info) => [info.command, info.keybinding])),
    shortcutsController: createShortcutsController({
      logCommand: (c1) => pageTracker.record({ logKey: 'shortcut', logType: LogType.Other, c1 }),
    }),
  };
}

const seam = createRequiredContext<
  ShortcutsController & Omit<ShortcutContext, 'shortcutsController'>
>('useShortcutsController must be used within a ShortcutsProvider');

export const useShortcutsController = seam.useValue;

/**
 * Registers the key bindings and listens to a window's key presses. Here and below, all of that is
 * done in layout effects: on a busy machine, others run some time after the user sees the view, and
 * the first keys would be lost.
 */
export function ShortcutsProvider({
  value,
  keybindings,
  view = window,
  children,
}: {
  value: ShortcutContext;
  keybindings: readonly KeybindingInfo[];
  view?: Window;
  children: ReactNode;
}) {
  const { shortcutsController: controller } = value;

  useLayoutEffect(() => {
    const { registerKeybindingInfo, unregisterKeybindingInfo } = controller.shortcuts;
    const registered = keybindings.filter((info) => registerKeybindingInfo(info).isOk());
    return () => registered.forEach(unregisterKeybindingInfo);
  }, [controller, keybindings]);

  useLayoutEffect(() => {
    const handleKey = (event: KeyboardEvent) => {
      handleShortcutKey(controller, event);
      keepLabelsUnselected(event);
    };
    view.addEventListener('keydown', handleKey);
    return () => view.removeEventListener('keydown', handleKey);
  }, [controller, view]);

  const provided = useMemo(() => ({ ...value, ...value.shortcutsController }), [value]);
  return <seam.Provider value={provided}>{children}</seam.Provider>;
}

/** Handles a command while the caller is mounted and `isEnabled`. */
export function useCommand(command: AppCommand, handler: CommandHandler, isEnabled = true): void {
  const { commands } = useShortcutsController();
  const handle = useEffectEvent(handler);
  useLayoutEffect(
    () => (isEnabled ? commands.registerCommand(command, (source) => handle(source)) : undefined),
    [commands, command, isEnabled],
  );
}

/** Keeps a context flag true while the focus is inside the element that gets the returned handlers. */
export function useFocusContext(key: ShortcutContextKey) {
  const { context } = useShortcutsController();
  const hasFocus = useRef(false);
  function update(isFocused: boolean) {
    hasFocus.current = isFocused;
    context.updateContext(key, isFocused);
  }
  useLayoutEffect(() => {
    if (hasFocus.current) context.updateContext(key, true);
    return () => {
      // Another element with this flag may have the focus.
      if (hasFocus.current) context.updateContext(key, false);
    };
  }, [context, key]);
  return { onFocus: () => update(true), onBlur: () => update(false) };
}
