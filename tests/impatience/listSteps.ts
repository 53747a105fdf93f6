/*
 * Acts on the mail list at random: with clicks, keys, menus, the toolbar and drags. Steps take
 * their targets from what is on screen at that moment and mostly return early if there is nothing
 * to act on. Commands from menus and the toolbar go through `choose`, which records in
 * `user.mails` what the user meant, for a later comparison with what happened.
 */
import type { Random } from '../writing/random.ts';
import type { ImpatientUser } from './ImpatientUser.ts';
import type { MailChange } from './MailCommands.ts';
import {
  findAll,
  findButton,
  findFolder,
  findMenuItem,
  findRows,
  isListFocused,
  subjectOf,
} from './screen.ts';

/** Does something, if there is something to do it with. */
export type Step = (user: ImpatientUser, random: Random) => Promise<unknown>;

export const clickRow: Step = async (user, random) => {
  const rows = findRows();
  if (rows.length === 0) return;
  const row = random.pick(rows);
  const held = random.chance(0.4) ? random.pick(['Control', 'Shift'] as const) : undefined;
  user.note(`clicks “${subjectOf(row)}”${held ? ` with ${held}` : ''}`);
  await user.click(row, { intent: 'list', at: [0.4, 0.5], held });
};

async function focusList(user: ImpatientUser, random: Random): Promise<void> {
  // After a click in the toolbar, the next space is meant for its button.
  const isInToolbar = document.activeElement?.closest('[role="toolbar"]');
  if (isInToolbar || !isListFocused()) await clickRow(user, random);
}

export const pressInList: Step = async (user, random) => {
  await focusList(user, random);
  // Repeated entries weigh the draw: Delete comes up in three of ten cases.
  const keys = random.pick([
    ...['Delete', 'Delete', 'Delete', 'ArrowDown', 'ArrowDown', 'ArrowUp'],
    ...['Shift+ArrowDown', 'Control+a', 'Escape', 'Control+ '],
  ]);
  // Also repeats Shift+ArrowDown, which ends the same way, and so extends the selection by several
  // rows.
  const count = keys === 'Delete' || keys.endsWith('ArrowDown') ? 1 + random.upTo(4) : 1;
  user.note(`presses ${keys} × ${count}`);
  await user.press(keys, 'list', count);
};

const menuCommands: readonly [string, MailChange][] = [
  ['Delete', 'to Deleted'],
  ['Mark as read', 'read'],
  ['Mark as unread', 'unread'],
  ['Mark as important', 'mark'],
  ['Flag for follow-up', 'mark'],
  ['Mark as done', 'mark'],
];

type ReadTargets = ImpatientUser['readTargets'];

/** Clicks a command for the mails that `read` returns as the button goes down. */
function choose(
  user: ImpatientUser,
  element: HTMLElement | undefined,
  change: MailChange,
  read: ReadTargets,
): Promise<boolean> {
  // The targets are read at the hit and not when the step begins, because mails can come and go
  // while the click is on its way.
  return user.click(element, {
    whenHit() {
      const { subjects, unsure } = read();
      user.note(`  chooses “${change}” for ${subjects.join(', ')}`);
      user.mails.choose(change, subjects);
      user.mails.doubt(unsure);
    },
  });
}

/** The names of the folders that the listed mails can move to. */
const findDestinations = (user: ImpatientUser) =>
  [...user.folders.map(({ name }) => name), 'Deleted'].filter(
    (name) => findFolder(name)?.ariaSelected !== 'true',
  );

/** Chooses a folder in an open menu. */
async function chooseFolder(user: ImpatientUser, random: Random, read: ReadTargets) {
  const name = random.pick(findDestinations(user));
  const find = () => findAll(`[role="menuitem"][title="${name}"]`).at(-1);
  await user.waitFor(find, random);
  // If the folder couldn't be clicked, the menu may still be open and would catch the keys of the
  // next step.
  if (!(await choose(user, find(), `to ${name}`, read))) await user.press('Escape', 'other');
}

/** An open menu stays meant for rows that leave the list before the click. */
function readMenuTarget(user: ImpatientUser): ReadTargets {
  // Read once now and again at the click. The first reading keeps rows that have left the list
  // since, the second adds those marked later.
  const read = () => findAll('[data-context="true"]').map(subjectOf);
  const opened = read();
  return () => {
    const rows = [...opened, ...read()];
    // The menu of a ticked row is that of the whole selection.
    const { subjects, unsure } = user.readTargets();
    // If A is marked while A, B and C are selected, `rows` is A, A at the click and the result A,
    // B, C. If A has left the list by then, `rows` holds it only once and the selection isn't
    // added.
    const isSelection = rows.length > 1 && rows.every((row) => subjects.includes(row));
    return { subjects: [...new Set([...rows, ...(isSelection ? subjects : [])])], unsure };
  };
}

export const chooseFromMenu: Step = async (user, random) => {
  const rows = findRows();
  if (rows.length === 0) return;
  const row = random.pick(rows);
  user.note(`right-clicks “${subjectOf(row)}”`);
  await user.click(row, { intent: 'list', at: [0.4, 0.5], button: 'right' });
  await user.waitFor(() => findMenuItem('Delete'), random);
  // Must come after the wait and before any further click, since it remembers the rows that are
  // marked at this moment.
  const readTarget = readMenuTarget(user);
  if (random.chance(0.5)) {
    await user.click(findMenuItem('Move to'));
    return chooseFolder(user, random, readTarget);
  }
  const [name, change] = random.pick(menuCommands);
  const item = findMenuItem(name);
  if (!item) return user.press('Escape', 'other');
  return choose(user, item, change, readTarget);
};

export const pressToolbar: Step = async (user, random) => {
  const [toolbar] = findAll('[role="toolbar"][aria-label="Actions for the selection"]');
  if (!toolbar) return;
  const [name, change] = random.pick(menuCommands);
  // Unlike a menu, the toolbar has no rows of its own to remember: it acts on the selection as it
  // is at the hit.
  if (random.chance(0.6))
    return choose(user, findButton(name, toolbar), change, () => user.readTargets());
  await user.click(findButton('Move to', toolbar));
  await chooseFolder(user, random, () => user.readTargets());
};

/** Everything is ticked and commanded in one go, while mails come and go. */
export const selectAll: Step = async (user, random) => {
  await focusList(user, random);
  user.note('presses Control+a');
  await user.press('Control+a');
  if (random.chance(0.3)) await user.receiveMail();
  if (random.chance(0.5)) return pressToolbar(user, random);
  const keys = random.pick(['Delete', 'Escape', 'Control+ ']);
  user.note(`presses ${keys}`);
  return user.press(keys);
};

export const dragRow: Step = async (user, random) => {
  const rows = findRows();
  const name = random.pick(findDestinations(user));
  const folder = findFolder(name);
  if (rows.length === 0 || !folder) return;
  const row = random.pick(rows);
  user.note(`drags “${subjectOf(row)}” to ${name}`);
  for (let attempt = 0; attempt < 3; attempt++) {
    // A row that has left the page ends the step without counting as a failed drag. Only three
    // vain attempts with a row that is still there do.
    if (!row.isConnected || (await user.drag(row, folder, `to ${name}`))) return;
  }
  user.failedDragCount++;
};

export const openFolder: Step = async (user, random) => {
  const { name } = random.pick(user.folders);
  const folder = findFolder(name);
  // Read before the click, which changes it. `moveOn` is called only if the click landed and the
  // folder wasn't open already.
  const isOpen = folder?.ariaSelected === 'true';
  user.note(`opens the folder ${name}`);
  if ((await user.click(folder)) && !isOpen) user.mails.moveOn();
};
