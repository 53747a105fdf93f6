import { escapeMarkup } from '../escapeMarkup.ts';
import type { FileFilter } from '../hostTypes.ts';
import type { DialogProgram, MessageBox } from './programDialogs.ts';
import { toPatterns } from './toPatterns.ts';

/** The dialog program of KDE. */
export const kdialog: DialogProgram = {
  promptMessage(box, parent) {
    const { type, title, message, buttons, defaultId, cancelId } = box;
    const args = common(title, parent);
    const text = toRichText(message);
    const [only, other] = [buttons[defaultId], buttons[cancelId]];
    if (buttons.length <= 1) {
      const kind = { info: 'msgbox', question: 'msgbox', warning: 'sorry', error: 'error' }[type];
      return [...args, `--${kind}=${text}`, ...(only ? [`--ok-label=${only}`] : [])];
    }
    if (!needsMenu(box)) {
      const kind = type === 'warning' || type === 'error' ? 'warningyesno' : 'yesno';
      return [...args, `--${kind}=${text}`, `--yes-label=${only}`, `--no-label=${other}`];
    }
    const entries = buttons.flatMap((label, index) => [`${index}`, label]);
    return [...args, `--menu=${text}`, `--default=${only}`, '--', ...entries];
  },

  readButton(box, { code, output }) {
    if (code !== 0) return box.cancelId;
    return needsMenu(box) ? Number(output) : box.defaultId;
  },

  promptOpen({ title, defaultPath = '', directory, multiple, filters }, parent) {
    return [
      ...common(title, parent),
      ...(multiple ? ['--multiple', '--separate-output'] : []),
      directory ? '--getexistingdirectory' : '--getopenfilename',
      '--',
      defaultPath,
      ...(directory ? [] : toFilters(filters)),
    ];
  },

  promptSave({ title, defaultPath = '', filters }, parent) {
    return [
      ...common(title, parent),
      '--getsavefilename',
      '--',
      defaultPath,
      ...toFilters(filters),
    ];
  },
};

/** Its questions have two buttons, of which Enter always presses the one that agrees. */
const needsMenu = ({
  buttons,
  defaultId,
  cancelId,
}: Pick<MessageBox, 'buttons' | 'defaultId' | 'cancelId'>) =>
  buttons.length > 2 || (buttons.length === 2 && defaultId === cancelId);

function common(title: string, parent: number | undefined): string[] {
  return [`--title=${title}`, ...(parent ? [`--attach=${parent}`] : [])];
}

/** The program guesses whether a text has markup; this one has, and shows the text as it is. */
function toRichText(text: string): string {
  const lines = escapeMarkup(text).replaceAll('\\', '\\\\').split('\n');
  return `<qt>${lines.join('<br>')}</qt>`;
}

function toFilters(filters: readonly FileFilter[] = []): string[] {
  const lines = filters.map((filter) => `${filter.name} (${toPatterns(filter)})`);
  return lines.length > 0 ? [lines.join('\n')] : [];
}
