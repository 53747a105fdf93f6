import { findProgram } from '../programs.ts';
import { fakeDialogProgram } from './fakeDialogProgram.ts';
import { kdialog } from './kdialog.ts';
import { type DialogProgram, ProgramDialogs } from './programDialogs.ts';
import { zenity } from './zenity.ts';

/** The dialogs of this desktop; `HOST_DIALOG_PROGRAM` names a program that replaces it. */
export function findDialogs(environment: NodeJS.ProcessEnv): {
  dialogs: ProgramDialogs;
  /** False while the desktop lacks a program that shows them. */
  isAvailable: boolean;
} {
  const { HOST_DIALOG_PROGRAM, XDG_CURRENT_DESKTOP = '' } = environment;
  if (HOST_DIALOG_PROGRAM) {
    const dialogs = new ProgramDialogs(HOST_DIALOG_PROGRAM, fakeDialogProgram, environment);
    return { dialogs, isAvailable: true };
  }
  const programs: [string, DialogProgram][] = [
    ['zenity', zenity],
    ['kdialog', kdialog],
  ];
  if (XDG_CURRENT_DESKTOP.includes('KDE')) programs.reverse();
  for (const [name, program] of programs) {
    const path = findProgram(name, environment);
    if (path) {
      return { dialogs: new ProgramDialogs(path, program, environment), isAvailable: true };
    }
  }
  // The first dialog fails and says what is missing.
  return { dialogs: new ProgramDialogs('zenity', zenity, environment), isAvailable: false };
}
