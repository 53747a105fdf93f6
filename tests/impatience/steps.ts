/*
 * Chooses and runs the next thing the impatient user does. A question the user has read comes
 * first, then an open modal form, and otherwise a step is drawn at random by weight. Steps that
 * need the list are wrapped so that the mail tab is in front and has enough rows before they
 * start. All choices come from the `random` passed in.
 */
import type { Random } from '../writing/random.ts';
import { discardOpenForm, fillForm } from './forms.ts';
import { type ImpatientUser, longFolderName } from './ImpatientUser.ts';
import {
  chooseFromMenu,
  clickRow,
  dragRow,
  openFolder,
  pressInList,
  pressToolbar,
  type Step,
  selectAll,
} from './listSteps.ts';
import { findAll, findModalForm, findQuestion, findRows, findTab, textOf } from './screen.ts';
import { answerMail, attachFile, closeMail, goOnWriting, send, startMail } from './writingSteps.ts';

async function goToList(user: ImpatientUser, random: Random): Promise<void> {
  // Only the preparation is skipped while a question is open; `inList` still runs its step.
  if (findQuestion()) return;
  if (user.window.tabController.focusedTabKey !== 'mail:main') {
    user.note('clicks the mail tab');
    await user.click(findTab('mail:main'));
  }
  // Up to three rows count as few. Four new mails arrive then, and a folder is opened.
  if (findRows().length > 3) return;
  user.note('finds few mails, and gets more');
  for (let count = 0; count < 4; count++) await user.receiveMail();
  await openFolder(user, random);
}

const inList =
  (step: Step): Step =>
  async (user, random) => {
    await goToList(user, random);
    await step(user, random);
  };

const search: Step = async (user, random) => {
  const [input] = findAll('input[placeholder^="Search mail"]') as HTMLInputElement[];
  const text = user.createWords(random);
  user.otherWords.push(text);
  user.note(`searches for “${text}”`);
  if (!input || !(await user.click(input, { intent: 'text' }))) return;
  // Selects an earlier search, so that the typed text replaces it. Otherwise the comparison below
  // would see both texts.
  await user.press('Control+a', 'text');
  await user.type(text, random);
  // Compared before Escape or Enter is pressed, as either may change the field.
  if (input.value !== text) user.complain(`the search is for “${input.value}”, not “${text}”`);
  await user.press(random.pick(['Escape', 'Enter']), 'other');
};

/**
 * The first number is a weight. They add up to 42, so `pressInList` is drawn in 10 of 42 cases.
 * With the long folder the sum is 54, and `selectAll` has 13 of them.
 */
const steps: readonly (readonly [number, Step])[] = [
  [6, inList(clickRow)],
  [10, inList(pressInList)],
  [3, inList(chooseFromMenu)],
  [2, inList(dragRow)],
  [1, inList(pressToolbar)],
  [1, inList(selectAll)],
  [1, inList(openFolder)],
  [1, inList(startMail)],
  [4, inList(answerMail)],
  [6, goOnWriting],
  [2, send],
  [1, attachFile],
  [1, closeMail],
  [1, search],
  [2, fillForm],
];

/** In a folder that is longer than its list, most commands are for everything. */
const longSteps: typeof steps = [[12, inList(selectAll)]];

/** A question that has been read is answered before anything else. */
async function answerQuestion(user: ImpatientUser, random: Random): Promise<boolean> {
  const question = user.findReadQuestion();
  if (!question) return false;
  const buttons = findAll('button', question).filter((button) => textOf(button));
  // Buttons without text, such as those with only an icon, are used only if there are no others.
  const button = random.pick(buttons.length > 0 ? buttons : findAll('button', question));
  user.note(`answers “${textOf(question).slice(0, 80)}” with ${textOf(button)}`);
  // The user's own record is changed before the click, so it is up to date when the dialog reacts.
  if (button.textContent === 'Discard') discardOpenForm(user);
  if (button.textContent === "Don't save") user.discardOpenMail();
  await user.click(button, { intent: 'question' });
  return true;
}

export async function takeStep(user: ImpatientUser, random: Random): Promise<void> {
  if (await answerQuestion(user, random)) return;
  if (findModalForm()) return fillForm(user, random);
  const isLong = user.folders.some(({ name }) => name === longFolderName);
  // Repeats each step as often as its weight says, so that an even pick from the list is a
  // weighted one.
  const choices = [...steps, ...(isLong ? longSteps : [])].flatMap(([weight, step]) =>
    Array.from({ length: weight }, () => step),
  );
  await random.pick(choices)(user, random);
}
