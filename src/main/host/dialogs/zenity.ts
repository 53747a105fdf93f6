import type { FileFilter } from '../hostTypes.ts';
import type { DialogProgram } from './programDialogs.ts';
import { toPatterns } from './toPatterns.ts';

/** The dialog program of GNOME and of the desktops built on its toolkit. */
export const zenity: DialogProgram = {
  promptMessage({ type, title, message, buttons, defaultId, cancelId }, parent) {
    const args = [...common(title, parent), `--text=${escapeText(message)}`, '--no-markup'];
    if (buttons.length <= 1) {
      const kind = type === 'question' ? 'info' : type;
      return [`--${kind}`, ...args, ...buttons.map((label) => `--ok-label=${label}`)];
    }
    const icon = `--icon-name=dialog-${type === 'info' ? 'information' : type}`;
    if (defaultId === cancelId) {
      return ['--question', ...args, icon, '--switch', ...buttons.map(toExtraButton)];
    }
    const extra = buttons.filter((_label, index) => index !== defaultId && index !== cancelId);
    return [
      '--question',
      ...args,
      icon,
      `--ok-label=${buttons[defaultId]}`,
      `--cancel-label=${buttons[cancelId]}`,
      ...extra.map(toExtraButton),
    ];
  },

  readButton({ buttons, defaultId, cancelId }, { code, output }) {
    const pressed = buttons.indexOf(output.replace(/\n$/, ''));
    if (pressed >= 0) return pressed;
    return code === 0 ? defaultId : cancelId;
  },

  promptOpen({ title, defaultPath, directory, multiple, filters }, parent) {
    return [
      '--file-selection',
      ...common(title, parent),
      '--separator=\n',
      ...(defaultPath ? [`--filename=${defaultPath}`] : []),
      ...(directory ? ['--directory'] : []),
      ...(multiple ? ['--multiple'] : []),
      ...toFilters(filters),
    ];
  },

  promptSave({ title, defaultPath, filters }, parent) {
    return [
      '--file-selection',
      '--save',
      '--confirm-overwrite',
      ...common(title, parent),
      ...(defaultPath ? [`--filename=${defaultPath}`] : []),
      ...toFilters(filters),
    ];
  },
};

function common(title: string, parent: number | undefined): string[] {
  return [`--title=${title}`, ...(parent ? [`--attach=${parent}`, '--modal'] : [])];
}

function toExtraButton(label: string): string {
  return `--extra-button=${label}`;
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
