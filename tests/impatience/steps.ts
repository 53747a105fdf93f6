import type { Random } from '../writing/random.ts';
import { discardOpenForm, fillForm } from './forms.ts';
import type { ImpatientUser } from './ImpatientUser.ts';
import type { MailChange } from './MailCommands.ts';
import {
  findAll,
  findButton,
  findCompose,
  findMenuItem,
  findQuestion,
  findRows,
  findTab,
  isListFocused,
  isShown,
  readMarked,
  subjectOf,
  textOf,
} from './screen.ts';
import type { Field, Writing } from './Writing.ts';

/** Does something, if there is something to do it with. */
type Step = (user: ImpatientUser, random: Random) => Promise<unknown>;

async function goToList(user: ImpatientUser): Promise<void> {
  if (user.window.tabController.focusedTabKey === 'mail:main' || findQuestion()) return;
  user.note('clicks the mail tab');
  await user.click(findTab('mail:main'));
}

const inList =
  (step: Step): Step =>
  async (user, random) => {
    await goToList(user);
    await step(user, random);
  };

const clickRow: Step = async (user, random) => {
  const rows = findRows();
  if (rows.length === 0) return;
  const row = random.pick(rows);
  const held = random.chance(0.4) ? random.pick(['Control', 'Shift'] as const) : undefined;
  user.note(`clicks “${subjectOf(row)}”${held ? ` with ${held}` : ''}`);
  await user.click(row, { intent: 'list', at: [0.4, 0.5], held });
};

const pressInList: Step = async (user, random) => {
  if (!isListFocused()) await clickRow(user, random);
  const keys = random.pick([
    ...['Delete', 'Delete', 'Delete', 'ArrowDown', 'ArrowDown', 'ArrowUp'],
    ...['Shift+ArrowDown', 'Control+a', 'Escape', ' '],
  ]);
  const count = keys === 'Delete' || keys.endsWith('ArrowDown') ? 1 + random.upTo(4) : 1;
  user.note(`presses ${keys === ' ' ? 'Space' : keys} × ${count}`);
  await user.press(keys, 'list', count);
};

const menuCommands: readonly [string, MailChange][] = [
  ['Delete', 'relocate'],
  ['Mark as read', 'read'],
  ['Mark as unread', 'unread'],
  ['Mark as important', 'mark'],
  ['Flag for follow-up', 'mark'],
  ['Mark as done', 'mark'],
];

const chooseFromMenu: Step = async (user, random) => {
  const rows = findRows();
  if (rows.length === 0) return;
  const row = random.pick(rows);
  user.note(`right-clicks “${subjectOf(row)}”`);
  await user.click(row, { intent: 'list', at: [0.4, 0.5], button: 'right' });
  await user.waitFor(() => findMenuItem('Delete'), random);
  const [name, change] = random.pick(menuCommands);
  const item = findMenuItem(name);
  if (!item) return user.press('Escape', 'other');
  return user.click(item, {
    whenHit() {
      const subjects = findAll('[data-context="true"]').map(subjectOf);
      user.note(`chooses ${name} for ${subjects.join(', ')}`);
      user.mails.choose(change, subjects);
    },
  });
};

const useToolbar: Step = async (user, random) => {
  const [toolbar] = findAll('[role="toolbar"][aria-label="Actions for the selection"]');
  const [name, change] = random.pick(menuCommands);
  const button = toolbar && findButton(name, toolbar);
  await user.click(button, {
    whenHit() {
      const subjects = readMarked();
      user.note(`presses ${name} in the toolbar for ${subjects.join(', ')}`);
      user.mails.choose(change, subjects);
    },
  });
};

const openFolder: Step = async (user, random) => {
  const name = random.pick(['Inbox', 'Alpha']);
  const folder = findAll('[role="treeitem"]').findLast((item) => textOf(item).startsWith(name));
  user.note(`opens the folder ${name}`);
  user.mails.moveOn();
  await user.click(folder);
};

const startMail: Step = async (user, random) => {
  const name = `mail ${user.writings.length + 1}`;
  const button = random.chance(0.5) ? findButton('New mail') : undefined;
  user.note(`starts ${name} with ${button ? 'the button' : 'Ctrl+N'}`);
  const open = () => (button ? user.click(button) : user.press('Control+n', 'other'));
  await user.beginWriting(name, { field: 'to', open }, random);
};

const answerMail: Step = async (user, random) => {
  const action = random.pick(['Reply', 'Reply all', 'Forward']);
  const [pane] = findAll('[data-open-item-id]');
  const button = pane && findButton(action, pane);
  if (!button) return;
  const name = `${action} ${user.writings.length + 1}`;
  user.note(`presses ${name}`);
  const field = action === 'Forward' ? 'to' : 'body';
  await user.beginWriting(name, { field, open: () => user.click(button) }, random);
};

function findField(writing: Writing, field: Field): HTMLElement | undefined {
  const compose = findCompose(writing.composeId ?? '');
  const selector = {
    to: 'input[role="combobox"][aria-label="To"]',
    subject: 'input[aria-label="Subject"]',
    body: '[role="textbox"][aria-label="Message body"]',
  }[field];
  const element = compose?.querySelector(selector);
  return isShown(element) && !element.closest('[inert]') ? element : undefined;
}

async function goToWriting(user: ImpatientUser, random: Random): Promise<Writing | undefined> {
  const { tabController } = user.window;
  const open = user.writings.filter(({ composeId }) => {
    return tabController.tabInfos.some(({ key }) => key === `compose:${composeId}`);
  });
  if (open.length === 0) return undefined;
  const writing = random.pick(open);
  const key = `compose:${writing.composeId}`;
  if (tabController.focusedTabKey !== key) {
    user.note(`goes to ${writing.name}`);
    await user.click(findTab(key));
    await user.waitFor(() => findField(writing, 'subject'), random);
  }
  return writing;
}

const goOnWriting: Step = async (user, random) => {
  const writing = await goToWriting(user, random);
  if (!writing) return;
  for (const field of random.pick<Field[]>([['subject', 'body'], ['body'], ['to', 'body']])) {
    const element = findField(writing, field);
    if (!element) return;
    user.note(`clicks the ${field} of ${writing.name}`);
    const isBody = field === 'body';
    if (!(await user.click(element, { intent: 'text', at: isBody ? [0.1, 0.03] : [0.5, 0.5] })))
      return;
    await user.press(isBody ? 'Control+Home' : 'End', 'text');
    await user.write(writing, field, random);
  }
};

const send: Step = async (user, random) => {
  const writing = await goToWriting(user, random);
  const compose = findCompose(writing?.composeId ?? '');
  const button = compose && findButton('Send', compose);
  if (!writing || !button || button.closest('[inert]')) return;
  user.note(`sends ${writing.name}`);
  user.noteSend(writing);
  await user.click(button);
  if (user.canUndo && random.chance(0.5)) await user.undoSend(writing, random);
};

const search: Step = async (user, random) => {
  const [input] = findAll('input[placeholder^="Search mail"]') as HTMLInputElement[];
  const text = user.createWords(random);
  user.otherWords.push(text);
  user.note(`searches for “${text}”`);
  if (!input || !(await user.click(input, { intent: 'text' }))) return;
  await user.press('Control+a', 'text');
  await user.type(text, random);
  if (input.value !== text) user.complain(`the search is for “${input.value}”, not “${text}”`);
  await user.press(random.pick(['Escape', 'Enter']), 'other');
};

const steps: readonly (readonly [number, Step])[] = [
  [6, inList(clickRow)],
  [10, inList(pressInList)],
  [2, inList(chooseFromMenu)],
  [1, inList(useToolbar)],
  [1, inList(openFolder)],
  [1, inList(startMail)],
  [2, inList(answerMail)],
  [3, goOnWriting],
  [2, send],
  [1, search],
  [2, fillForm],
];

/** A question that has been read is answered before anything else. */
async function answerQuestion(user: ImpatientUser, random: Random): Promise<boolean> {
  const question = user.findReadQuestion();
  if (!question) return false;
  const buttons = findAll('button', question).filter((button) => textOf(button));
  const button = random.pick(buttons.length > 0 ? buttons : findAll('button', question));
  user.note(`answers “${textOf(question).slice(0, 80)}” with ${textOf(button)}`);
  if (button.textContent === 'Discard') discardOpenForm(user);
  await user.click(button, { intent: 'question' });
  return true;
}

export async function takeStep(user: ImpatientUser, random: Random): Promise<void> {
  if (await answerQuestion(user, random)) return;
  const choices = steps.flatMap(([weight, step]) => Array.from({ length: weight }, () => step));
  await random.pick(choices)(user, random);
}
