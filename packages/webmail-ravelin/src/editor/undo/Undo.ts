import { BaseObject } from '../../class/BaseObject.ts';
import type { KeyCommand } from '../../keys/KeyNav.ts';
import { revealCaret } from '../scroll/revealCaret.ts';
import { commandButton } from '../toolbar/commandButton.ts';
import { type Editor, type EditorPlugin, selectionCommandFlags } from '../types.ts';
import { type LevelChange, UndoManager } from './UndoManager.ts';

export interface AddUndoContext {
  /** The level takes the place of the newest one. */
  isReplace?: boolean;
  /** The text has changed without an edit: it is still the newest level, with no step between. */
  isSameLevel?: boolean;
}

declare module '../types.ts' {
  interface EditorConfig {
    /** Reads what the host keeps outside of the text. `ChangeLevel` returns it with its level. */
    cfg_read_host_state?: () => string;
  }
}

declare module '../../events/KitEvents.ts' {
  interface KitEvents {
    /** A recording is about to happen. Stop the event to skip it. */
    BeforeAddUndo: undefined;
  }
}

const recordingDelayMs = 300;

/** The history of edits. Typing is recorded in its pauses, and every command by itself. */
export class Undo extends BaseObject implements EditorPlugin {
  static override className = 'Undo';

  declare private editor: Editor;
  declare private manager: UndoManager;
  declare private recordingTimer: ReturnType<typeof setTimeout> | undefined;
  declare private isRestoring: boolean;
  /** The level shown last, if the text reads differently since then without an edit. */
  declare private restored: { content: string; readAs: string } | null;

  initPlugin(editor: Editor): void {
    this.editor = editor;
    this.manager = new UndoManager();
    this.manager.on('ChangeLevel', (change) => this.showLevel(change));
    this.isRestoring = false;
    this.restored = null;
    this.registerCommands();
    this.bindKeys();
    this.followEdits();
    this.record();
  }

  override dispose(): void {
    clearTimeout(this.recordingTimer);
    this.manager?.dispose();
    super.dispose();
  }

  private registerCommands(): void {
    const { commands } = this.editor;
    const plugin = this;
    const step = (direction: 'undo' | 'redo') => ({
      ...selectionCommandFlags,
      ignoreNodeChange: 0 as const,
      execCommand() {
        // What was typed last is a level of its own, and must not end the redo steps later on.
        plugin.stopRecordingTimer();
        plugin.record();
        return plugin.manager[direction]();
      },
      queryCommandState() {
        const isTyping = direction === 'undo' && plugin.recordingTimer !== undefined;
        return isTyping || plugin.manager.canStep(direction) ? 0 : -1;
      },
    });
    commands.undo = step('undo');
    commands.redo = step('redo');
    for (const name of ['undo', 'redo']) {
      const button = { name, iconCls: `e_i_${name}`, titleKey: `editor.${name}` };
      this.editor.addButton(commandButton(this.editor, button));
    }
    commands.addundo = {
      ...selectionCommandFlags,
      execCommand(_name, context?: AddUndoContext) {
        if (context?.isSameLevel) plugin.keepLevel();
        else if (context) plugin.record(context.isReplace);
        else plugin.recordSoon();
      },
    };
    commands.clearundo = {
      ...selectionCommandFlags,
      execCommand() {
        plugin.stopRecordingTimer();
        plugin.manager.clear();
      },
    };
    commands.backundo = {
      ...selectionCommandFlags,
      execCommand: () => plugin.manager.dropUndo(),
    };
  }

  private bindKeys(): void {
    const keyNav = this.editor.getKeyNav();
    keyNav.addShortcut('Ctrl+Z', 'undo');
    keyNav.addShortcut('Ctrl+Y,Ctrl+Shift+Z', 'redo');
    keyNav.on('KeyCommand', ({ command, evt }: KeyCommand) => {
      if (command === 'changeForUndo') this.changeForUndo();
      if (command === 'undo' || command === 'redo') this.runFor(evt, command);
    });
    // The browser's own history would bring back elements that are gone. Menus use it, too.
    this.editor.on('beforeinput', (event) => {
      const command = { historyUndo: 'undo', historyRedo: 'redo' }[event.inputType];
      if (!command) return;
      event.preventDefault();
      this.runFor(event, command);
    });
  }

  private followEdits(): void {
    const { editor } = this;
    editor.on('beforeinput', () => {
      // Undoing the edit puts the caret back to where it is now.
      if (this.recordingTimer === undefined) this.manager.setAddress(this.getAddress());
    });
    editor.on('input compositionend', () => this.changeForUndo());
    editor.on('BeforeExecCommand', (name) => {
      if (this.isRecorded(name)) this.recordPending();
    });
    editor.on('AfterExecCommand', (name) => {
      if (this.isRecorded(name)) this.record();
    });
    editor.on('BeforeSetContent', () => {
      if (!this.isRestoring && !this.manager.isEmpty()) this.record();
    });
    editor.on('AfterSetContent', () => this.record());
  }

  private isRecorded(commandName: string): boolean {
    const command = this.editor.commands[commandName];
    return !command?.notNeedUndo && !command?.ignoreContentChange;
  }

  /** An input method changes its text many times before the user has decided. */
  private changeForUndo(): void {
    if (!this.editor.getKeyNav().isComposition()) this.editor.execCommand('addundo');
  }

  private runFor(event: Event, command: string): void {
    this.editor.execCommand(command).then((isDone) => {
      if (isDone) event.preventDefault();
    });
  }

  private recordSoon(): void {
    clearTimeout(this.recordingTimer);
    this.recordingTimer = setTimeout(() => {
      this.recordingTimer = undefined;
      if (this.objectDisposed || this.editor.objectDisposed) return;
      if (!this.editor.fire('BeforeAddUndo').isImmediatePropagationStopped()) this.record();
    }, recordingDelayMs);
  }

  /** Records what is waiting for a pause. Otherwise only the caret can have moved. */
  private recordPending(): void {
    if (this.recordingTimer === undefined) {
      this.manager.setAddress(this.getAddress());
      return;
    }
    this.stopRecordingTimer();
    this.record();
  }

  private stopRecordingTimer(): void {
    clearTimeout(this.recordingTimer);
    this.recordingTimer = undefined;
  }

  private record(isReplace?: boolean): void {
    const read = this.readContent();
    const content = read === this.restored?.readAs ? this.restored.content : read;
    const hostState = this.editor.cfg_read_host_state?.();
    this.manager.addUndo({ content, address: this.getAddress(), hostState }, isReplace);
  }

  private keepLevel(): void {
    const content = this.manager.getContent();
    if (content !== undefined) this.restored = { content, readAs: this.readContent() };
  }

  private readContent(): string {
    return this.editor.getContent({ outputCleanup: false });
  }

  private getAddress() {
    return this.editor.selection.getRange().createAddress(false, true);
  }

  private showLevel(change: LevelChange): void {
    const { editor } = this;
    if (change.type !== 'add') {
      this.isRestoring = true;
      try {
        editor.saveScrollTop?.();
        const { content } = change.level;
        editor.setContent(content, true, true);
        // Loose lines get a block, for example. Taken for an edit, that would end the history here.
        const readAs = this.readContent();
        this.restored = readAs === content ? null : { content, readAs };
        editor.restoreScrollTop?.();
        const range = editor.selection.createRange().moveToAddress(change.level.address);
        range.select(true);
        revealCaret(range);
      } catch (e) {
        // The text counts, and the caret can be placed anew.
        console.warn(e);
      } finally {
        this.isRestoring = false;
      }
    }
    editor.fire('ChangeLevel', change);
  }
}
