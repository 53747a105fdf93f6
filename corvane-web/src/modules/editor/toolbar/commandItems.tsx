import {
  BoldLOutlinedIcon,
  ClearFormatLOutlinedIcon,
  CodeLOutlinedIcon,
  DividerLOutlinedIcon,
  FormatPainterLOutlinedIcon,
  IncreaseIndentLOutlinedIcon,
  IndentLOutlinedIcon,
  ItalicLOutlinedIcon,
  OrderListLOutlinedIcon,
  type PallIconProps,
  QuoteLOutlinedIcon,
  RedoLOutlinedIcon,
  ReduceIndentLOutlinedIcon,
  StrikethroughLOutlinedIcon,
  SubscriptLOutlinedIcon,
  SuperscriptLOutlinedIcon,
  UnderlineLOutlinedIcon,
  UndoLOutlinedIcon,
  UnorderListLOutlinedIcon,
} from 'corvane-component';
import type { ComponentType } from 'react';
import {
  setIndentation,
  toggleBlockQuote,
  toggleBold,
  toggleBullet,
  toggleItalic,
  toggleNumbering,
  toggleStrikethrough,
  toggleSubscript,
  toggleSuperscript,
  toggleUnderline,
} from 'roosterjs-content-model-api';
import { redo, undo } from 'roosterjs-content-model-core';
import type { IEditor } from 'roosterjs-content-model-types';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { EditorView, ToolbarState } from '../core/editorContext.ts';
import { type EditorUi, useEditorUi } from '../core/useEditorUi.ts';
import { clearSelectedFormat, setFirstLineIndent } from './editingCommands.ts';
import { iconSize, useRunCommand } from './itemParts.tsx';
import { ToolbarButton } from './ToolbarButton.tsx';

interface Command {
  Icon: ComponentType<PallIconProps>;
  run(editor: IEditor, ui: EditorUi): void;
  isPressed?: (view: EditorView) => unknown;
  isEnabled?: (view: EditorView) => unknown;
}

const toggle = (Icon: Command['Icon'], run: (editor: IEditor) => void, flag: keyof ToolbarState) =>
  ({
    Icon,
    run: (editor) => run(editor),
    isPressed: ({ format }) => format[flag],
  }) satisfies Command;

const commands = {
  undo: { Icon: UndoLOutlinedIcon, run: undo, isEnabled: ({ format }) => format.canUndo },
  redo: { Icon: RedoLOutlinedIcon, run: redo, isEnabled: ({ format }) => format.canRedo },
  formatPainter: {
    Icon: FormatPainterLOutlinedIcon,
    run: (_editor, { session }) => session.formatPainter.toggle(),
    isPressed: (view) => view.isPainting,
  },
  clearFormat: { Icon: ClearFormatLOutlinedIcon, run: clearSelectedFormat },
  bold: toggle(BoldLOutlinedIcon, toggleBold, 'isBold'),
  italic: toggle(ItalicLOutlinedIcon, toggleItalic, 'isItalic'),
  underline: toggle(UnderlineLOutlinedIcon, toggleUnderline, 'isUnderline'),
  strikethrough: toggle(StrikethroughLOutlinedIcon, toggleStrikethrough, 'isStrikeThrough'),
  superscript: toggle(SuperscriptLOutlinedIcon, toggleSuperscript, 'isSuperscript'),
  subscript: toggle(SubscriptLOutlinedIcon, toggleSubscript, 'isSubscript'),
  bullet: toggle(UnorderListLOutlinedIcon, toggleBullet, 'isBullet'),
  numbering: toggle(OrderListLOutlinedIcon, toggleNumbering, 'isNumbering'),
  blockquote: toggle(QuoteLOutlinedIcon, toggleBlockQuote, 'isBlockQuote'),
  textIndent: {
    Icon: IndentLOutlinedIcon,
    run: (editor, { view }) => setFirstLineIndent(editor, !view.format.hasTextIndent),
    isPressed: ({ format }) => format.hasTextIndent,
  },
  outdent: { Icon: ReduceIndentLOutlinedIcon, run: (editor) => setIndentation(editor, 'outdent') },
  indent: { Icon: IncreaseIndentLOutlinedIcon, run: (editor) => setIndentation(editor, 'indent') },
  hr: { Icon: DividerLOutlinedIcon, run: (_editor, { session }) => session.insertMarkup('<hr/>') },
  source: { Icon: CodeLOutlinedIcon, run: (_editor, { session }) => session.enterSourceMode() },
} satisfies Record<string, Command>;

type CommandKey = keyof typeof commands;
export const commandKeys = Object.keys(commands) as CommandKey[];

/** The button of a command that needs no popover. */
export function CommandItem({ itemKey }: { itemKey: CommandKey }) {
  const { t } = useTranslation();
  const ui = useEditorUi();
  const runCommand = useRunCommand();
  const command: Command = commands[itemKey];
  return (
    <ToolbarButton
      title={t(`editor.rooster.toolbar.${itemKey}Button`)}
      aria-pressed={command.isPressed && Boolean(command.isPressed(ui.view))}
      disabled={command.isEnabled && !command.isEnabled(ui.view)}
      onClick={() => runCommand((editor) => command.run(editor, ui))}
    >
      <command.Icon size={iconSize} />
    </ToolbarButton>
  );
}
