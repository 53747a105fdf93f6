/*
 * The steps in which the user starts, answers, continues, sends, closes and attaches files to
 * mails. Steps for an existing mail first go through `goToWriting`, which picks an open one and
 * brings its small window or tab to the front. Fields are looked up anew before use, since a page
 * can be hidden, inert or gone after any wait. What the user types, sends or attaches is recorded
 * on the user and its `Writing`, which is what the session knows about each mail.
 */
import { pointIn } from 'corvane-testing/device';
import type { Random } from '../writing/random.ts';
import { type ImpatientUser, wait } from './ImpatientUser.ts';
import { againMs, interrupt, showSmallWindow } from './interruptions.ts';
import type { Step } from './listSteps.ts';
import {
  findAll,
  findBody,
  findButton,
  findCompose,
  findMenuItem,
  findRows,
  findSmallWindow,
  findTab,
  isShown,
  nameOf,
  rowSelector,
  subjectOf,
} from './screen.ts';
import type { TypedField, Writing } from './Writing.ts';

export const startMail: Step = async (user, random) => {
  const name = `mail ${user.writings.length + 1}`;
  const button = random.chance(0.5) ? findButton('New mail') : undefined;
  user.note(`starts ${name} with ${button ? 'the button' : 'Ctrl+N'}`);
  const open = () => (button ? user.click(button) : user.press('Control+n', 'other'));
  // The opening action is passed as a function, so that `beginWriting` decides when it runs.
  // Without a writing in return, no subject is written.
  const writing = await user.beginWriting(name, { field: 'to', open }, random);
  if (writing && random.chance(0.7)) await writeInto(user, writing, 'subject', random);
};

/** Opens a reply, some with a click too many. */
export const answerMail: Step = async (user, random) => {
  const action = random.pick(['Reply', 'Reply all', 'Forward']);
  const again = random.chance(0.5) ? random.pick(againMs) : undefined;
  const isInMenu = random.chance(0.3);
  const button = isInMenu
    ? await openRowMenu(user, action, random)
    : findReplyButton(action, random);
  if (!button) return;
  // Read before the click that opens the answer, while the marked row is still the one being
  // answered. If the marked element isn't a row, the subject stays empty.
  const [opened] = findAll(isInMenu ? '[data-context="true"]' : '[aria-current="true"]');
  const subject = opened?.matches(rowSelector) ? subjectOf(opened) : '';
  const name = `${action} ${user.writings.length + 1}`;
  user.note(`presses ${name} to “${subject}”${isInMenu ? ' in the menu' : ''}`);
  const field = action === 'Forward' ? 'to' : 'body';
  const origin = `${action} ${subject}`;
  // The same action on the same subject, in a mail that is still open. A second “Reply” to “Inbox
  // 2” then clicks into that mail's field instead of looking for a new page.
  const earlier = user.writings.find((one) => one.origin === origin && user.isOpen(one));
  async function open() {
    // A second click is left out in the menu, even if one was drawn.
    const isHit = await user.click(button, { again: isInMenu ? undefined : again });
    // Whoever sees the caret elsewhere clicks first. In a mail that was open already, it is where it was.
    if (earlier) await clickField(user, () => findField(earlier, field), field, random);
    else if (user.hasStrayed) await clickNewMail(user, field, random);
    return isHit;
  }
  await user.beginWriting(name, { field, open, origin }, random);
};

async function clickNewMail(user: ImpatientUser, field: TypedField, random: Random) {
  const find = () => {
    const [page] = findAll('[role="tabpanel"] [data-compose-id]');
    return page && findFieldIn(page, field);
  };
  await clickField(user, find, field, random);
}

async function clickField(
  user: ImpatientUser,
  find: () => HTMLElement | undefined,
  field: TypedField,
  random: Random,
) {
  // The element is looked up again after the wait, as it may have been replaced or never have
  // appeared.
  await user.waitFor(find, random);
  const isBody = field === 'body';
  await user.click(find(), { intent: 'text', at: isBody ? startOfBody : undefined });
  // The click can hit the middle of a word.
  if (isBody) await user.press('Control+Home', 'text');
}

/** The upper ones open a small window, the lower ones a tab. */
function findReplyButton(action: string, random: Random): HTMLElement | undefined {
  const pane = document.querySelector('[data-open-item-id]') ?? undefined;
  const buttons = findAll('button', pane).filter((button) => nameOf(button) === action);
  return pane && buttons.length > 0 ? random.pick(buttons) : undefined;
}

async function openRowMenu(user: ImpatientUser, command: string, random: Random) {
  const rows = findRows();
  if (rows.length === 0) return undefined;
  const row = random.pick(rows);
  user.note(`right-clicks “${subjectOf(row)}”`);
  // A right click opens the menu for this row. If the command doesn't show up in time, the result
  // is undefined and `answerMail` stops.
  await user.click(row, { intent: 'list', at: [0.4, 0.5], button: 'right' });
  await user.waitFor(() => findMenuItem(command), random);
  return findMenuItem(command);
}

/**
 * Shares of the element's width and height, close to the upper left corner: in a body of 600 by
 * 400 pixels, 60 from the left and 12 from the top.
 */
const startOfBody = [0.1, 0.03] as const;

function findField({ composeId = '' }: Writing, field: TypedField): HTMLElement | undefined {
  const compose = findCompose(composeId);
  return compose && findFieldIn(compose, field);
}

/**
 * A hidden or inert field counts as missing. Callers rely on this to notice that a mail can't be
 * edited at the moment.
 */
function findFieldIn(compose: HTMLElement, field: TypedField): HTMLElement | undefined {
  const element = {
    to: () => compose.querySelector('input[role="combobox"][aria-label="To"]'),
    subject: () => compose.querySelector('input[aria-label="Subject"]'),
    body: () => findBody(compose),
  }[field]();
  return isShown(element) && !element.closest('[inert]') ? element : undefined;
}

async function goToWriting(user: ImpatientUser, random: Random): Promise<Writing | undefined> {
  const open = user.writings.filter((writing) => user.isOpen(writing));
  if (open.length === 0) return undefined;
  const writing = random.pick(open);
  user.note(`goes to ${writing.name}`);
  const compose = findCompose(writing.composeId ?? '');
  const isReached =
    compose && findSmallWindow(compose)
      ? await showSmallWindow(user, compose)
      : await user.click(findTab(`compose:${writing.composeId}`));
  if (!isReached) return undefined;
  // The wait can end without the field, and the writing is returned all the same. Callers have to
  // look for what they need.
  await user.waitFor(() => findField(writing, 'subject'), random);
  return writing;
}

/** Returns false if the field can't be used, as while the mail is being sent. */
async function writeInto(
  user: ImpatientUser,
  writing: Writing,
  field: TypedField,
  random: Random,
): Promise<boolean> {
  const element = findField(writing, field);
  if (!element) return false;
  user.note(`clicks the ${field} of ${writing.name}`);
  const isBody = field === 'body';
  const at = isBody ? startOfBody : undefined;
  if (!(await user.click(element, { intent: 'text', at }))) return false;
  // The click may land inside existing text. Moving to the start of the body or the end of a
  // single line keeps new words from splitting old ones.
  await user.press(isBody ? 'Control+Home' : 'End', 'text');
  await user.write(writing, field, random);
  return true;
}

export const goOnWriting: Step = async (user, random) => {
  const writing = await goToWriting(user, random);
  if (!writing || !findField(writing, 'subject')) return;
  // Typed without clicking a field first, so the letters go to wherever the caret is after the
  // return.
  if (random.chance(0.5)) await user.typeOn(writing, 'returning to it', random);
  for (const field of random.pick<TypedField[]>([['subject', 'body'], ['body'], ['to', 'body']])) {
    // A field that can't be used ends the whole step, including the interruptions below.
    if (!(await writeInto(user, writing, field, random))) return;
  }
  for (let count = random.upTo(4); count > 0 && user.problems.length === 0; count--) {
    // Checked in each round, because the interruption before may have left the mail unusable.
    if (findField(writing, 'subject')) await interrupt(user, writing, random);
  }
};

async function sendMail(user: ImpatientUser, writing: Writing, random: Random) {
  const compose = findCompose(writing.composeId ?? '');
  const button = compose && findButton('Send', compose);
  if (!button || button.closest('[inert]')) return;
  user.note(`sends ${writing.name}`);
  // Noted before the click, so that the send is on record before any request it causes. The
  // caret's word is dropped as well, since the place in the text no longer counts.
  user.noteSend(writing);
  writing.caretWord = undefined;
  await user.click(button);
  // Tries to write on right after sending. If the field is already locked, `writeInto` returns
  // false and nothing is typed.
  if (random.chance(0.4)) await writeInto(user, writing, 'body', random);
  else if (user.canUndo && random.chance(0.6)) await user.undoSend(random);
}

export const send: Step = async (user, random) => {
  const writing = await goToWriting(user, random);
  if (writing) await sendMail(user, writing, random);
};

/** Closes the tab, with whatever isn't saved yet. */
export const closeMail: Step = async (user, random) => {
  const writing = await goToWriting(user, random);
  const window = findSmallWindow(findCompose(writing?.composeId ?? ''));
  const tab = findTab(`compose:${writing?.composeId}`);
  // A small window has its own Close button; for a tab it is the first button beside it, inside
  // the same parent.
  const button = window ? findButton('Close', window) : tab?.parentElement?.querySelector('button');
  if (!writing || !button) return;
  user.note(`closes ${writing.name}`);
  // Set before the click, so that it is known by the time a question about closing appears.
  user.closing = writing;
  await user.click(button);
};

/** Returns whether the page has taken the file, which it doesn't while the mail is being sent. */
async function dropFile(compose: HTMLElement, name: string): Promise<boolean> {
  const dataTransfer = new DataTransfer();
  dataTransfer.items.add(new File([`Content of ${name}`], name));
  const { x, y } = pointIn(compose);
  for (const type of ['dragenter', 'dragover', 'drop']) {
    const event = new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true });
    // The element is looked up for each event, since the page can lay a drop area over the point
    // after `dragenter`. The events bubble, so handlers further up get them too.
    document.elementFromPoint(x, y)?.dispatchEvent(event);
    await wait(50);
  }
  const isListed = () => findAll('[role="group"]', compose).some((card) => nameOf(card) === name);
  // Looks for the file's card up to 20 times, 15 ms apart, so a refusal is known after about 300
  // ms.
  for (let round = 0; round < 20 && !isListed(); round++) await wait(15);
  return isListed();
}

/** Drops a file on the mail, and often sends it at once. */
export const attachFile: Step = async (user, random) => {
  const writing = await goToWriting(user, random);
  const compose = findCompose(writing?.composeId ?? '');
  if (!writing || !compose) return;
  const name = `${user.createWord(random)}.txt`;
  const isTaken = await dropFile(compose, name);
  user.note(`attaches ${name} to ${writing.name}${isTaken ? '' : ', in vain'}`);
  if (!isTaken) return;
  // Recorded only once the page lists the file; otherwise the mail would be expected to have a
  // file that it never took.
  writing.typed.push({ field: 'files', text: name });
  if (random.chance(0.5)) await sendMail(user, writing, random);
};
