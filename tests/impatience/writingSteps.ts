import { pointIn } from 'corvane-testing/device';
import type { Random } from '../writing/random.ts';
import { type ImpatientUser, wait } from './ImpatientUser.ts';
import type { Step } from './listSteps.ts';
import { findAll, findBody, findButton, findCompose, findTab, isShown, nameOf } from './screen.ts';
import type { TypedField, Writing } from './Writing.ts';

export const startMail: Step = async (user, random) => {
  const name = `mail ${user.writings.length + 1}`;
  const button = random.chance(0.5) ? findButton('New mail') : undefined;
  user.note(`starts ${name} with ${button ? 'the button' : 'Ctrl+N'}`);
  const open = () => (button ? user.click(button) : user.press('Control+n', 'other'));
  const writing = await user.beginWriting(name, { field: 'to', open }, random);
  if (writing && random.chance(0.7)) await writeInto(user, writing, 'subject', random);
};

export const answerMail: Step = async (user, random) => {
  const action = random.pick(['Reply', 'Reply all', 'Forward']);
  const [pane] = findAll('[data-open-item-id]');
  const button = pane && findButton(action, pane);
  if (!button) return;
  const name = `${action} ${user.writings.length + 1}`;
  user.note(`presses ${name}`);
  const field = action === 'Forward' ? 'to' : 'body';
  await user.beginWriting(name, { field, open: () => user.click(button) }, random);
};

function findField(writing: Writing, field: TypedField): HTMLElement | undefined {
  const compose = findCompose(writing.composeId ?? '');
  const element = {
    to: () => compose?.querySelector('input[role="combobox"][aria-label="To"]'),
    subject: () => compose?.querySelector('input[aria-label="Subject"]'),
    body: () => compose && findBody(compose),
  }[field]();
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
  const at = isBody ? ([0.1, 0.03] as const) : undefined;
  if (!(await user.click(element, { intent: 'text', at }))) return false;
  await user.press(isBody ? 'Control+Home' : 'End', 'text');
  await user.write(writing, field, random);
  return true;
}

export const goOnWriting: Step = async (user, random) => {
  const writing = await goToWriting(user, random);
  if (!writing) return;
  for (const field of random.pick<TypedField[]>([['subject', 'body'], ['body'], ['to', 'body']])) {
    if (!(await writeInto(user, writing, field, random))) return;
  }
};

async function sendMail(user: ImpatientUser, writing: Writing, random: Random) {
  const compose = findCompose(writing.composeId ?? '');
  const button = compose && findButton('Send', compose);
  if (!button || button.closest('[inert]')) return;
  user.note(`sends ${writing.name}`);
  user.noteSend(writing);
  await user.click(button);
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
  const tab = findTab(`compose:${writing?.composeId}`);
  const button = tab?.parentElement?.querySelector('button');
  if (!writing || !button) return;
  user.note(`closes ${writing.name}`);
  await user.click(button);
};

/** Returns whether the page has taken the file, which it doesn't while the mail is being sent. */
async function dropFile(compose: HTMLElement, name: string): Promise<boolean> {
  const dataTransfer = new DataTransfer();
  dataTransfer.items.add(new File([`Content of ${name}`], name));
  const { x, y } = pointIn(compose);
  for (const type of ['dragenter', 'dragover', 'drop']) {
    const event = new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true });
    document.elementFromPoint(x, y)?.dispatchEvent(event);
    await wait(50);
  }
  const isListed = () => findAll('[role="group"]', compose).some((card) => nameOf(card) === name);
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
  writing.typed.push({ field: 'files', text: name });
  if (random.chance(0.5)) await sendMail(user, writing, random);
};
