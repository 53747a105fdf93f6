import type { HostDialogs } from '../hostTypes.ts';
import { findProgram } from '../programs.ts';
import { fakeDialogProgram } from './fakeDialogProgram.ts';
import { kdialog } from './kdialog.ts';
import { type DialogProgram, ProgramDialogs } from './programDialogs.ts';
import { zenity } from './zenity.ts';

/** The dialogs of this desktop; `HOST_DIALOG_PROGRAM` names a program that replaces it. */
export function findDialogs(environment: NodeJS.ProcessEnv): HostDialogs {
  const { HOST_DIALOG_PROGRAM, XDG_CURRENT_DESKTOP = '' } = environment;
  if (HOST_DIALOG_PROGRAM) {
    return new ProgramDialogs(HOST_DIALOG_PROGRAM, fakeDialogProgram, environment);
  }
  const programs: [string, DialogProgram][] = [
    ['zenity', zenity],
    ['kdialog', kdialog],
  ];
  if (XDG_CURRENT_DESKTOP.includes('KDE')) programs.reverse();
  for (const [name, program] of programs) {
    const path = findProgram(name, environment);
    if (path) return new ProgramDialogs(path, program, environment);
  }
  // The first dialog fails and says what is missing.
  return new ProgramDialogs('zenity', zenity, environment);
}
