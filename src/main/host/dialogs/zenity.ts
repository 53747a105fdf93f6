import type { FileFilter } from '../hostTypes.ts';
import type { DialogProgram, MessageBox } from './programDialogs.ts';
import { toPatterns } from './toPatterns.ts';

/** The dialog program of GNOME and of the desktops built on its toolkit. */
export const zenity: DialogProgram = {
  describeWindow: (title, parent) => [
    `--title=${title}`,
    ...(parent ? [`--attach=${parent}`, '--modal'] : []),
  ],

  promptMessage({ type, message, buttons, defaultId, cancelId }) {
    const args = [`--text=${escapeText(message)}`, '--no-markup'];
    if (buttons.length <= 1) {
      const kind = type === 'question' ? 'info' : type;
      return [`--${kind}`, ...args, ...buttons.map((label) => `--ok-label=${label}`)];
    }
    const agreeId = findAgreeId({ buttons, defaultId, cancelId });
    const extra = buttons.filter((_label, index) => index !== agreeId && index !== cancelId);
    return [
      '--question',
      ...args,
      `--icon-name=dialog-${type === 'info' ? 'information' : type}`,
      `--ok-label=${buttons[agreeId]}`,
      `--cancel-label=${buttons[cancelId]}`,
      ...(defaultId === cancelId ? ['--default-cancel'] : []),
      ...extra.map((label) => `--extra-button=${label}`),
    ];
  },

  readButton(box, { code, output }) {
    const pressed = box.buttons.indexOf(output.replace(/\n$/, ''));
    if (pressed >= 0) return pressed;
    return code === 0 ? findAgreeId(box) : box.cancelId;
  },

  promptOpen({ defaultPath, directory, multiple, filters }) {
    return [
      '--file-selection',
      '--separator=\n',
      ...(defaultPath ? [`--filename=${defaultPath}`] : []),
      ...(directory ? ['--directory'] : []),
      ...(multiple ? ['--multiple'] : []),
      ...toFilters(filters),
    ];
  },

  promptSave({ defaultPath, filters }) {
    return [
      '--file-selection',
      '--save',
      '--confirm-overwrite',
      ...(defaultPath ? [`--filename=${defaultPath}`] : []),
      ...toFilters(filters),
    ];
  },
};

/** The program has one button to agree and one to cancel, whichever of them Enter presses. */
function findAgreeId({
  buttons,
  defaultId,
  cancelId,
}: Pick<MessageBox, 'buttons' | 'defaultId' | 'cancelId'>): number {
  return defaultId === cancelId ? buttons.findIndex((_label, id) => id !== cancelId) : defaultId;
}

/** The program reads backslashes in texts as the beginning of special characters. */
function escapeText(text: string): string {
  return text.replaceAll('\\', '\\\\');
}

function toFilters(filters: readonly FileFilter[] = []): string[] {
  return filters.map(
    (filter) => `--file-filter=${filter.name.replaceAll('|', ' ')} | ${toPatterns(filter)}`,
  );
}
