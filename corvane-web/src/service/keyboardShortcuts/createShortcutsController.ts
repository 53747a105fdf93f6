/*
 * Holds the state behind the shortcuts in closures: focus flags, key bindings and, through the
 * command controller, handlers. The three parts don't know each other; whoever handles a key press
 * looks up the bindings, tests their flags and then executes the commands.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { type AppCommand, type CommandSource, createAppCommandController } from './appCommands.ts';
import {
  isSameKeybindingInfo,
  isSameKeyboardShortcut,
  type Keybinding,
  type KeybindingInfo,
  type ShortcutContextKey,
} from './keybinding.ts';

/** The flags that tell which area of the page has the focus. */
export function createShortcutsContextController() {
  const flags = { mailListFocus: false, mailNavigationFocus: false, mailTabFocus: false };
  return {
    updateContext(key: ShortcutContextKey, value: boolean): void {
      flags[key] = value;
    },
    testContext: (key: ShortcutContextKey) => flags[key],
  };
}

export function createShortcutsRegistry() {
  let infos: KeybindingInfo[] = [];
  return {
    registerKeybindingInfo(info: KeybindingInfo): EitherResult<undefined> {
      // Key, command and flag must all be equal to count as a duplicate, so one key may serve
      // several commands.
      if (infos.some((known) => isSameKeybindingInfo(known, info))) {
        return err({
          code: GlobalErrCode.SHORTCUTS_REGISTER_DUPLICATE_INFO,
          reason: 'keybindingInfo already registered',
        });
      }
      infos.push(info);
      return ok(undefined);
    },
    unregisterKeybindingInfo(info: KeybindingInfo): void {
      // Compares by value, so an equal binding is removed even if it is another object; call it
      // only for a binding whose registration succeeded.
      infos = infos.filter((known) => !isSameKeybindingInfo(known, info));
    },
    getKeybindingInfoByAccelerator: (event: Keybinding) =>
      infos.filter(({ keybinding }) => isSameKeyboardShortcut(keybinding, event)),
    getKeybindingInfoByCommand: (command: AppCommand) =>
      infos.filter((info) => info.command === command),
  };
}

export function createShortcutsController({
  logCommand,
}: {
  logCommand?: (command: AppCommand) => void;
} = {}) {
  const commands = createAppCommandController();
  return {
    commands: {
      ...commands,
      executeCommand(command: AppCommand, source: CommandSource): void {
        // Logged before the handlers run, so one that throws doesn't lose the entry.
        logCommand?.(command);
        commands.executeCommand(command, source);
      },
    },
    context: createShortcutsContextController(),
    shortcuts: createShortcutsRegistry(),
  };
}

export type ShortcutsController = ReturnType<typeof createShortcutsController>;
