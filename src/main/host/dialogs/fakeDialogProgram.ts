import type { DialogProgram } from './programDialogs.ts';

/**
 * A program that stands in for the user, as tests need it. It gets the kind of dialog ("message",
 * "open" or "save") and what the dialog would show, as JSON; it prints the number of the button, or
 * the paths, one a line.
 */
export const fakeDialogProgram: DialogProgram = {
  describeWindow: () => [],
  promptMessage: (box) => ['message', JSON.stringify(box)],
  readButton: ({ cancelId }, { code, output }) => (code === 0 ? Number(output) : cancelId),
  promptOpen: ({ parent: _parent, ...options }) => ['open', JSON.stringify(options)],
  promptSave: ({ parent: _parent, ...options }) => ['save', JSON.stringify(options)],
};
