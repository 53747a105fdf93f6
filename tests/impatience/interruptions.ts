import { mouse, pointIn } from 'corvane-testing/device';
import type { Random } from '../writing/random.ts';
import { type ImpatientUser, wait } from './ImpatientUser.ts';
import {
  findAll,
  findBody,
  findButton,
  findCompose,
  findPanel,
  findPlaceBehind,
  findSmallWindow,
  isShown,
  textOf,
} from './screen.ts';
import { findWords, type Writing } from './Writing.ts';

/** How long people take for another click: some double-click everything, others wait and wonder. */
export const againMs = [150, 300, 700, 1500] as const;

/** What people look at while they write. */
const headerButtons = ['Reminders', 'Quarantine', 'Menu', 'Settings', 'Apps'];
const composeButtons = [
  ...['Bold', 'Options', 'Attach', 'Templates', 'Choose recipients', 'Cc', 'Link', 'Redo'],
];

/** What is typed after the click is meant for its dialog, however late that opens. */
const dialogButton = 'Choose recipients';

const panelless = ['Bold', 'Redo'];

/** These have a field of their own, which only the same button closes. A double click leaves it open. */
const fieldButtons = ['Cc'];
const slowAgainMs = againMs.filter((ms) => ms > 500);

type Interruption = (
  user: ImpatientUser,
  writing: Writing,
  random: Random,
) => Promise<string | undefined>;

/** Opens what a button of the window's header or of `root` opens, and closes it again. */
export async function lookElsewhere(
  user: ImpatientUser,
  random: Random,
  root?: ParentNode,
): Promise<string | undefined> {
  const isInHeader = !root || random.chance(0.5);
  const name = random.pick(isInHeader ? headerButtons : composeButtons);
  const isClosedByButton = name !== dialogButton && random.chance(0.5);
  const gaps = fieldButtons.includes(name) ? slowAgainMs : againMs;
  const again = gaps === slowAgainMs || isClosedByButton ? random.pick(gaps) : undefined;
  const button = findButton(name, isInHeader ? undefined : root);
  if (!button) return undefined;
  user.note(`clicks ${name}`);
  if (!(await user.click(button, { again, isToggle: true }))) return undefined;
  if (again === undefined && !panelless.includes(name)) await user.waitFor(findPanel, random);
  await wait(300 + random.upTo(700));
  for (let round = 0; round < 4 && findPanel(); round++) {
    user.note('  presses Escape');
    await user.press('Escape', 'other');
    await wait(500);
  }
  return `a look at “${name}”`;
}

const lookFromMail: Interruption = (user, { composeId = '' }, random) =>
  lookElsewhere(user, random, findCompose(composeId));

/** Selects some text, clicks into another field, and returns to the end of any word. */
const visitField: Interruption = async (user, writing, random) => {
  const compose = findCompose(writing.composeId ?? '');
  const body = findBody(compose);
  const field = random.pick([
    compose?.querySelector<HTMLElement>('input[aria-label="Subject"]'),
    findAll('input[placeholder^="Search mail"]')[0],
  ]);
  const words = writing.typed.flatMap(({ field: name, text }) =>
    name === 'body' ? findWords(text) : [],
  );
  if (!body || !field || words.length === 0) return undefined;
  const keys = random.pick(['Control+a', 'Shift+Home', '']);
  const isInBody = writing.typed.some(
    ({ field: name, text }) => name === 'body' && text.includes(writing.caretWord ?? ' '),
  );
  if (keys && isInBody) await user.press(keys, 'text');
  if (!(await user.click(field, { intent: 'text' }))) return undefined;
  await wait(random.upTo(700));
  const word = random.pick(words);
  user.note(`visits ${field.ariaLabel ?? 'the search'}, and clicks behind “${word}”`);
  const at = findPlaceBehind(word, body);
  if (!at || !(await user.click(body, { intent: 'text', at }))) return undefined;
  writing.caretWord = word;
  return `${keys ? `${keys} and ` : ''}a click into another field and back`;
};

const titleOf = (window: Element) =>
  textOf(document.getElementById(window.getAttribute('aria-labelledby') ?? ''));

/** Restores a minimised window, or clicks its title bar. Returns false if another one covers that. */
export async function showSmallWindow(user: ImpatientUser, compose: HTMLElement): Promise<boolean> {
  const window = findSmallWindow(compose);
  if (!window) return false;
  if (isShown(compose)) return user.click(window, { at: [0.4, 0.03] });
  // Replies to the same mail have the same title.
  const title = titleOf(window);
  const bars = findAll('[role="dialog"]').filter((bar) => titleOf(bar) === title);
  for (const bar of bars) {
    if (!isShown(compose)) await user.click(findButton('Restore', bar));
    await wait(100);
  }
  return isShown(compose);
}

const moveWindow: Interruption = async (user, { composeId = '' }, random) => {
  const compose = findCompose(composeId);
  const window = findSmallWindow(compose);
  if (!window || !compose) return undefined;
  if (random.chance(0.4)) {
    user.note('minimises and restores the window');
    if (!(await user.click(findButton('Minimise', window)))) return undefined;
    await wait(random.upTo(1000));
    await showSmallWindow(user, compose);
    return 'the window was minimised and restored';
  }
  user.note('drags the window');
  const from = pointIn(window, 0.4, 0.03);
  if (!window.contains(document.elementFromPoint(from.x, from.y))) return undefined;
  const to = { x: from.x + random.upTo(200) - 100, y: from.y + random.upTo(200) - 100 };
  await mouse.drag(from, { x: (from.x + to.x) / 2, y: (from.y + to.y) / 2 }, to);
  return 'the window was dragged';
};

/** The empty part of the title bar. */
const clickTitleBar: Interruption = async (user) => {
  const [header] = findAll('header');
  user.note('clicks the title bar');
  return header && (await user.click(header, { at: [0.17, 0.5] }))
    ? 'a click on the title bar'
    : undefined;
};

/** Does something else for a moment, and types on. */
export async function interrupt(
  user: ImpatientUser,
  writing: Writing,
  random: Random,
): Promise<void> {
  const interruption = random.pick([
    ...[lookFromMail, lookFromMail, lookFromMail, visitField, visitField],
    ...[moveWindow, moveWindow, clickTitleBar],
  ]);
  const cause = await interruption(user, writing, random);
  if (cause) await user.typeOn(writing, cause, random);
}
