import { escapeMarkup } from '../escapeMarkup.ts';
import type { FileFilter } from '../hostTypes.ts';
import type { DialogProgram, MessageBox } from './programDialogs.ts';
import { toPatterns } from './toPatterns.ts';

/** The dialog program of KDE. */
export const kdialog: DialogProgram = {
  describeWindow: (title, parent) => [
    `--title=${title}`,
    ...(parent ? [`--attach=${parent}`] : []),
  ],

  promptMessage(box) {
    const { type, message, buttons, defaultId, cancelId } = box;
    const text = toRichText(message);
    const [only, other] = [buttons[defaultId], buttons[cancelId]];
    if (buttons.length <= 1) {
      const kind = { info: 'msgbox', question: 'msgbox', warning: 'sorry', error: 'error' }[type];
      return [`--${kind}=${text}`, ...(only ? [`--ok-label=${only}`] : [])];
    }
    if (!needsMenu(box)) {
      const kind = type === 'warning' || type === 'error' ? 'warningyesno' : 'yesno';
      return [`--${kind}=${text}`, `--yes-label=${only}`, `--no-label=${other}`];
    }
    const entries = buttons.flatMap((label, index) => [`${index}`, label]);
    return [`--menu=${text}`, `--default=${only}`, '--', ...entries];
  },

  readButton(box, { code, output }) {
    if (code !== 0) return box.cancelId;
    return needsMenu(box) ? Number(output) : box.defaultId;
  },

  promptOpen({ defaultPath = '', directory, multiple, filters }) {
    return [
      ...(multiple ? ['--multiple', '--separate-output'] : []),
      directory ? '--getexistingdirectory' : '--getopenfilename',
      '--',
      defaultPath,
      ...(directory ? [] : toFilters(filters)),
    ];
  },

  promptSave({ defaultPath = '', filters }) {
    return ['--getsavefilename', '--', defaultPath, ...toFilters(filters)];
  },
};

/** Its questions have two buttons, of which Enter always presses the one that agrees. */
const needsMenu = ({
  buttons,
  defaultId,
  cancelId,
}: Pick<MessageBox, 'buttons' | 'defaultId' | 'cancelId'>) =>
  buttons.length > 2 || (buttons.length === 2 && defaultId === cancelId);

/** The program guesses whether a text has markup; this one has, and shows the text as it is. */
function toRichText(text: string): string {
  const lines = escapeMarkup(text).replaceAll('\\', '\\\\').split('\n');
  return `<qt>${lines.join('<br>')}</qt>`;
}

function toFilters(filters: readonly FileFilter[] = []): string[] {
  const lines = filters.map((filter) => `${filter.name} (${toPatterns(filter)})`);
  return lines.length > 0 ? [lines.join('\n')] : [];
}
