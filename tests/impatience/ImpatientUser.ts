import { SystemFolderIds } from 'corvane-core-sdk';
import type { connectTestBackend } from 'corvane-testing/browser';
import { mouse, pointIn, type ScreenPoint, startDrag } from 'corvane-testing/device';
import type { renderMainWindow } from 'corvane-testing/feature';
import type { Random } from '../writing/random.ts';
import type { Form } from './formKinds.ts';
import { press, type } from './keyboard.ts';
import { type MailChange, MailCommands } from './MailCommands.ts';
import {
  findAll,
  findBody,
  findCompose,
  findQuestion,
  findRows,
  findUndoSend,
  isListFocused,
  isShown,
  nameOf,
  readCompose,
  readMarked,
  readSelectedCount,
  rowSelector,
  subjectOf,
  textOf,
} from './screen.ts';
import { traceLetters } from './traceLetters.ts';
import { findWords, readField, type TypedField, Writing } from './Writing.ts';

type Backend = Awaited<ReturnType<typeof connectTestBackend>>;
type MainWindow = Awaited<ReturnType<typeof renderMainWindow>>;

/** What the presses of a step are meant for. */
type Intent = 'list' | 'text' | 'form' | 'question' | 'other';

/** Nobody sees and clicks in less time. */
const reactionMs = 80;
const readingMs = 700;
const unfoldingMs = 250;

/** What a question begins with if it has just been asked for. */
const harmlessAnswers = ['Cancel', 'Close', 'Save'];

/** A question about a single mail has its subject in a line of its own. */
const listNamed = (question: Element | null | undefined) =>
  question ? findAll('p', question).map(textOf) : [];

/** Whoever answers it calls off no command for the list. */
const isAboutSending = (question: Element | undefined) =>
  question !== undefined && findAll('button', question).some((one) => /^Send/.test(nameOf(one)));

/** With some more, they can still be moved at once. */
const mostMails = 10;

export const deletedFolder = { id: SystemFolderIds.deleted, name: 'Deleted' };

/** With less time between them, the system counts two clicks as a double click. */
const doubleClickMs = 500;

/** What opens by itself waits until nobody has typed for as long. */
const pauseMs = 1000;

/** A folder with more mails than the list loads at first. Only some sessions have it. */
export const longFolderName = 'Bulk';

/** A moved mail has another id, in which only the end differs. */
const withoutMoves = (id: string) => id.replace(/-\d+$/, '');

/**
 * Where to press, after scrolling there. Beside the page there is only that of the test runner, which
 * would take the focus and all further keys.
 */
function reach(element: HTMLElement, at: readonly [number, number]): ScreenPoint | undefined {
  const find = () => {
    const { x, y } = pointIn(element, ...at);
    // As those of a mouse. Between two pixels, a right press and its menu can hit different elements.
    return { x: Math.round(x), y: Math.round(y) };
  };
  const { x, y } = find();
  if (!element.contains(document.elementFromPoint(x, y))) {
    element.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }
  const point = find();
  return document.elementFromPoint(point.x, point.y) ? point : undefined;
}

export const sender = { name: 'Omar Benali', email: 'omar@harbour.example' };

/** A colleague whose mailbox shows what has arrived of the mails. */
export const recipient = 'mei.tanaka@northmere.example';

export const wait = (milliseconds: number) =>
  new Promise<void>((resolve) => setTimeout(resolve, milliseconds));

export interface Folder {
  id: string;
  name: string;
  /** Of the mails that have arrived there. */
  subjects: string[];
}

/** Whether an arrow key leads from the marked row to another one, and doesn't scroll an open mail. */
function hasRowAt(key: string): boolean {
  if (document.activeElement?.closest('[data-session-mail]')) return false;
  const rows = findRows().map(subjectOf);
  const marked = readMarked();
  const index = rows.indexOf(marked[0] ?? '');
  return marked.length > 1 || rows[key === 'ArrowUp' ? index - 1 : index + 1] !== undefined;
}

/** Works in the main window with real input, and knows what each press was meant for. */
export class ImpatientUser {
  readonly email: string;
  readonly backend: Backend;
  readonly window: MainWindow;
  readonly mails = new MailCommands();
  readonly writings: Writing[] = [];
  closing: Writing | undefined;
  readonly report: string[] = [];
  readonly problems: string[] = [];
  /** Words that were typed into other fields than those of mails. */
  readonly otherWords: string[] = [];
  readonly forms: Form[] = [];
  readonly folders: readonly Folder[];
  /** Mails of the same conversations, in a folder that the user never opens. */
  readonly filed: Folder;
  readonly subjects = new Map<string, string>();
  /** By the part of their ids that stays. */
  readonly #movedSubjects = new Map<string, string>();
  /** Whether the last click came again, and hit something else that had opened by then. */
  hasStrayed = false;
  /** Drags that the browser hasn't begun, at any try. */
  failedDragCount = 0;
  /** Whether the service holds each mail for a moment. */
  canUndo = false;
  runningRequests = 0;
  lastRequestAt = 0;

  readonly #startedAt = performance.now();
  readonly #listeners = new AbortController();
  readonly #timer: ReturnType<typeof setInterval>;
  #intent: Intent = 'other';
  #lastHit?: Element;
  /** The name of the button that is pressed again. */
  #pressedTwice?: string;
  #isTyping = false;
  /** What is typed may still go to a field that opens. */
  #isOpening = false;
  #whenHit?: () => void;
  #question?: { element: Element; shownAt: number };
  readonly #keyTimes: number[] = [];
  #wordCount = 0;
  #typingField?: HTMLElement;
  #landed = '';
  #ticksSeenAt = Number.NEGATIVE_INFINITY;

  constructor(
    email: string,
    backend: Backend,
    window: MainWindow,
    { folders, filed }: { folders: readonly Folder[]; filed: Folder },
  ) {
    this.email = email;
    this.backend = backend;
    this.folders = folders;
    this.filed = filed;
    this.window = window;
    const options = { capture: true, signal: this.#listeners.signal };
    globalThis.addEventListener('keydown', (event) => this.#watchKey(event), options);
    globalThis.addEventListener('mousedown', (event) => this.#watchMouse(event), options);
    globalThis.addEventListener('click', (event) => this.#watchClick(event), options);
    globalThis.addEventListener('focusout', (event) => this.#watchFocus(event), options);
    traceLetters(this, this.#listeners.signal);
    this.#timer = setInterval(() => {
      if (readSelectedCount() !== undefined) this.#ticksSeenAt = performance.now();
      this.findReadQuestion();
      // A mail can be open for a moment only, as the next one after a deleted mail.
      this.#readRows();
    }, 50);
  }

  dispose(): void {
    this.#listeners.abort();
    clearInterval(this.#timer);
  }

  note(text: string): void {
    const seconds = ((performance.now() - this.#startedAt) / 1000).toFixed(2);
    this.report.push(`${seconds.padStart(6)} ${text}`);
  }

  complain(problem: string): void {
    this.note(`!!! ${problem}`);
    this.problems.push(problem);
  }

  learnSubject(id: string, subject: string): void {
    this.subjects.set(id, subject);
    this.#movedSubjects.set(withoutMoves(id), subject);
  }

  /** Remembers which mail an id belongs to; a moved mail has another. */
  #readRows(): void {
    for (const row of findRows()) {
      const { mailId, sessionId = '' } = row.dataset;
      this.learnSubject(mailId ?? sessionId, subjectOf(row));
      if (row.ariaCurrent === 'true') this.mails.see([subjectOf(row)]);
    }
  }

  #watchKey({ key, ctrlKey, target }: KeyboardEvent): void {
    this.#readRows();
    this.#isTyping = key.length === 1 && !ctrlKey && this.#intent === 'text';
    this.#keyTimes.push(performance.now());
    // It also closes a question that is about to open.
    if (key === 'Escape') {
      const question = findQuestion();
      if (!isAboutSending(question))
        this.mails.callOff({ isCertain: question !== undefined, named: listNamed(question) });
    }
    if (key.length === 1 && this.#typingField?.contains(target as Node)) this.#landed += key;
    // A question keeps the keys from the list behind it.
    if (this.#intent !== 'list' || findQuestion()) return;
    if (key === 'Delete' && isListFocused()) {
      const { subjects, unsure } = this.#findFocusedMail() ?? this.readTargets();
      const meant = this.mails.pressDelete(
        subjects,
        findRows().map(subjectOf),
        readSelectedCount() === undefined ? performance.now() - this.#ticksSeenAt : 0,
      );
      this.mails.doubt(unsure);
      this.note(`  meant for ${meant.join(', ') || 'nothing'}`);
    } else if (ctrlKey || key === 'Escape' || (key.startsWith('Arrow') && hasRowAt(key))) {
      this.mails.moveOn();
    }
  }

  #findSubject(id: string): string {
    return this.subjects.get(id) ?? this.#movedSubjects.get(withoutMoves(id)) ?? id;
  }

  /** Whoever has pressed something in one mail of a conversation goes on with that. */
  #findFocusedMail() {
    const mail = document.activeElement?.closest<HTMLElement>('[data-session-mail]');
    const id = mail?.dataset.sessionMail;
    return id ? { subjects: [this.#findSubject(id)], unsure: [] } : undefined;
  }

  /** The mails that a command is meant for, with those of a long list that aren't rendered. */
  readTargets(): { subjects: string[]; unsure: string[] } {
    const marked = readMarked();
    const count = readSelectedCount() ?? marked.length;
    if (count <= marked.length) return { subjects: marked, unsure: [] };
    const rendered = new Set(findRows().map(subjectOf));
    const open = textOf(findAll('[role="treeitem"][aria-selected="true"]')[0]);
    const unseen = this.folders
      .flatMap(({ name, subjects }) => subjects.map((subject) => ({ name, subject })))
      .filter(({ name, subject }) => {
        const places = this.mails.findListedFolders(subject, name);
        return !rendered.has(subject) && places.some((place) => open.startsWith(place));
      })
      .map(({ subject }) => subject);
    const isSure = count === marked.length + unseen.length;
    return { subjects: [...marked, ...unseen], unsure: isSure ? [] : unseen };
  }

  #watchMouse({ target }: MouseEvent): void {
    this.#isTyping = false;
    this.#readRows();
    this.#lastHit = target instanceof Element ? target : undefined;
    this.#whenHit?.();
  }

  /** A key that presses a button clicks it, too. */
  #watchClick({ target, detail, isTrusted, defaultPrevented }: MouseEvent): void {
    const hit = target instanceof Element ? target : undefined;
    const row = hit?.closest(rowSelector);
    // A row that is only dragged away isn't marked.
    if (row) {
      this.mails.moveOn(subjectOf(row));
      // It can open and leave the list before the next look at the rows.
      this.mails.see([subjectOf(row)]);
    }
    const button = hit?.closest('button');
    const opener = this.#pressedTwice;
    if (button && opener && nameOf(button) !== opener && !defaultPrevented) {
      this.complain(`the second click on “${opener}” has pressed “${nameOf(button)}”`);
    }
    if (!button || !isTrusted || this.#intent === 'form') return;
    const dialog = button.closest('[role="dialog"][aria-modal="true"]');
    const isKey = detail === 0;
    const name = nameOf(button);
    if (dialog && ['Cancel', 'Close'].includes(name)) {
      if (!isAboutSending(dialog)) this.mails.callOff({ named: listNamed(dialog) });
    }
    if (dialog && !harmlessAnswers.includes(name) && !this.#isRead(isKey)) {
      this.complain(`“${textOf(dialog)}” was answered by accident: ${name}`);
    } else if (!dialog && this.#intent === 'text' && isKey) {
      this.complain(`typing has pressed “${name}”`);
    }
  }

  /** Nothing that comes by itself takes the focus from somebody who is typing. */
  #watchFocus({ target }: FocusEvent): void {
    const isTyping = this.#isTyping && performance.now() - (this.#keyTimes.at(-1) ?? 0) < pauseMs;
    if (!isTyping || this.#isOpening || !(target instanceof HTMLElement)) return;
    const name = nameOf(target).slice(0, 40);
    setTimeout(() => {
      const { activeElement } = document;
      const isLocked = target.closest('[inert]') || target.matches(':disabled, [readonly]');
      if (!isShown(target) || isLocked || target.contains(activeElement)) return;
      const taker = activeElement?.outerHTML.slice(0, 200);
      this.complain(`the focus has left “${name}” while the user was typing, for ${taker}`);
    });
  }

  /** Whether the question was there for a while, in which no other key came. */
  #isRead(isKey: boolean): boolean {
    const shownAt = this.#question?.shownAt ?? Number.POSITIVE_INFINITY;
    const since = isKey ? Math.max(shownAt, this.#keyTimes.at(-2) ?? 0) : shownAt;
    return performance.now() - since > readingMs;
  }

  /** Called with each request of the page that changes mails. */
  watchRequest(change: MailChange, ids: readonly string[]): string[] {
    this.#readRows();
    const find = (id: string) =>
      change === 'read' ? (this.subjects.get(id) ?? id) : this.#findSubject(id);
    const subjects = ids.map(find);
    this.note(`  request: ${change} ${subjects.join(', ')}`);
    for (const subject of this.mails.checkRequest(change, subjects)) {
      this.complain(`“${subject}” was changed (${change}), but no press was meant for it`);
    }
    return subjects;
  }

  /** Returns whether the element was hit: something else may cover it by now. */
  async click(
    element: HTMLElement | undefined,
    {
      intent = 'other',
      at = [0.5, 0.5],
      whenHit,
      again,
      isToggle,
      ...options
    }: {
      intent?: Intent;
      /** Called as the button goes down. */
      whenHit?: () => void;
      /** Clicks once more after as many milliseconds, wherever the first click has led. */
      again?: number;
      /** What the first click opens may take the second, to close. */
      isToggle?: boolean;
      at?: readonly [number, number];
      button?: 'right';
      held?: 'Control' | 'Shift';
    } = {},
  ): Promise<boolean> {
    const point = element && reach(element, at);
    if (!element || !point) return false;
    const name = nameOf(element);
    const cover = document
      .elementFromPoint(point.x, point.y)
      ?.closest('[data-layout-ignore-click]');
    if (cover && !cover.contains(element)) {
      this.note(`  can't see “${name.slice(0, 40)}” behind a small window`);
      return false;
    }
    await wait(reactionMs);
    this.#intent = intent;
    this.#lastHit = undefined;
    const isHit = () => {
      const hit = this.#lastHit;
      if (!hit || element.contains(hit)) return hit !== undefined;
      // It can have been rendered anew meanwhile.
      const now = hit.closest(element.localName);
      return !element.isConnected && now !== null && nameOf(now) === name;
    };
    this.#whenHit = () => {
      if (isHit()) whenHit?.();
      else
        this.note(`  misses “${name.slice(0, 40)}”, hits “${textOf(this.#lastHit).slice(0, 40)}”`);
    };
    await mouse.click(point, options);
    this.#whenHit = undefined;
    const hit = this.#lastHit as Element | undefined;
    const isMeant = isHit() || hit?.contains(element) === true;
    this.hasStrayed = false;
    if (again !== undefined && isMeant) {
      await wait(again);
      this.note(`  clicks again after ${again} ms`);
      // Later ones can be meant for what has opened.
      if (!isToggle && again < doubleClickMs) this.#pressedTwice = name;
      await mouse.click(point, { clickCount: again < doubleClickMs ? 2 : 1 });
      this.#pressedTwice = undefined;
      this.hasStrayed = again > doubleClickMs && !element.contains(this.#lastHit ?? element);
    }
    return isMeant;
  }

  /**
   * Drags a row, with all others if it is ticked, to a folder. Returns false if the browser hasn't
   * begun to drag.
   */
  async drag(row: HTMLElement, folder: HTMLElement, change: MailChange): Promise<boolean> {
    const point = reach(row, [0.4, 0.5]);
    if (!point) return false;
    await wait(reactionMs);
    let targets: ReturnType<ImpatientUser['readTargets']> = { subjects: [], unsure: [] };
    const onStart = ({ target }: Event) => {
      const dragged = target instanceof Element && target.closest<HTMLElement>(rowSelector);
      if (dragged)
        targets =
          dragged.dataset.checked === 'true'
            ? this.readTargets()
            : { subjects: [subjectOf(dragged)], unsure: [] };
    };
    globalThis.addEventListener('dragstart', onStart, { capture: true, once: true });
    const drag = await startDrag(point);
    globalThis.removeEventListener('dragstart', onStart, { capture: true });
    await wait(reactionMs);
    if (!drag) return false;
    this.note(`  drops ${targets.subjects.join(', ')}`);
    this.mails.choose(change, targets.subjects);
    this.mails.doubt(targets.unsure);
    await drag.drop(pointIn(folder));
    return true;
  }

  async press(keys: string, intent: Intent = 'list', count = 1): Promise<void> {
    this.#intent = intent;
    if (!document.hasFocus()) this.complain('the page of the test runner has the focus');
    await Promise.all(Array.from({ length: count }, () => press(keys)));
  }

  /** A mail arrives from outside. */
  async receiveMail(): Promise<void> {
    const [inbox] = this.folders;
    const small = this.folders.filter(({ name }) => name !== longFolderName);
    const remaining = small.flatMap(({ name, subjects }) =>
      subjects.filter((one) => this.mails.findFolders(one, name).some((at) => at !== 'Deleted')),
    );
    if (!inbox || remaining.length > mostMails) return;
    const subject = `${inbox.name} ${inbox.subjects.length + 1}`;
    inbox.subjects.unshift(subject);
    this.note(`  (“${subject}” arrives)`);
    const { email } = this;
    const mail = { email, subject, from: sender, sessionId: subject };
    this.learnSubject(await this.backend.control.receiveMail(mail), subject);
  }

  /** Users look for what they want to press next. */
  async waitFor(find: () => Element | undefined, random: Random): Promise<void> {
    const end = performance.now() + 2000 + random.upTo(1000);
    if (find()) return;
    while (performance.now() < end && !find()) await wait(15);
    // Nobody aims at a menu that is still unfolding.
    await wait(unfoldingMs);
  }

  createWord(random: Random): string {
    const letter = () => String.fromCharCode(97 + random.upTo(26));
    return `q${++this.#wordCount}${letter()}${letter()}`;
  }

  createWords(random: Random): string {
    return Array.from({ length: 1 + random.upTo(4) }, () => this.createWord(random)).join(' ');
  }

  /** Types with pauses, as people do. */
  async type(text: string, random: Random): Promise<void> {
    for (const word of text.match(/\s*\S+\s*/g) ?? []) {
      this.#intent = 'text';
      await type(word);
      await wait(random.upTo(250));
    }
  }

  async write(writing: Writing, field: TypedField, random: Random): Promise<void> {
    const text =
      field === 'to' ? `q${++this.#wordCount}to@harbour.example` : this.createWords(random);
    const isFirst = !writing.typed.some((one) => one.field === field);
    writing.typed.push({ field, text });
    writing.caretWord = field === 'to' ? undefined : findWords(text).at(-1);
    this.note(`  types “${text}” into the ${field} of ${writing.name}`);
    await this.type(
      text +
        { to: isFirst ? `;${recipient};` : ';', subject: ' ', body: random.pick([' ', '\n']) }[
          field
        ],
      random,
    );
  }

  /** Goes on typing without a click. `cause` is what the user has done meanwhile. */
  async typeOn(writing: Writing, cause: string, random: Random): Promise<void> {
    // It keeps the keys from the text.
    if (findQuestion()) return;
    const text = this.createWords(random);
    const expected = writing.typeOn(text);
    if (!expected) return;
    this.note(`  types on in ${writing.name}: “${expected.text}”`);
    const focused = document.activeElement?.outerHTML.slice(0, 200);
    await this.type(` ${text}`, random);
    const find = () => findCompose(writing.composeId ?? '');
    const isThere = (page = find()) =>
      !page || readField(readCompose(page), expected.field).includes(expected.text);
    for (let round = 0; round < 60 && !isThere(); round++) await wait(15);
    if (isThere()) return;
    this.complain(
      `after ${cause}, “${text}” isn't where the caret was in ${writing.name}; focus: ${focused}`,
    );
  }

  isOpen({ composeId = '' }: Writing): boolean {
    const { tabInfos } = this.window.tabController;
    return (
      tabInfos.some(({ key }) => key === `compose:${composeId}`) ||
      findCompose(composeId) !== undefined
    );
  }

  /** Opens a mail with a command, and begins to type at once. The same `origin` leads to the same mail. */
  async beginWriting(
    name: string,
    { field, open, origin }: { field: TypedField; open: () => Promise<unknown>; origin?: string },
    random: Random,
  ): Promise<Writing | undefined> {
    // Its mail would open behind, without the text.
    if (findQuestion()) return undefined;
    const listShown = () => findAll('[data-compose-id]').map(({ dataset }) => dataset.composeId);
    const known = [...this.writings.map(({ composeId }) => composeId), ...listShown()];
    const same = this.writings.find((one) => origin && one.origin === origin && this.isOpen(one));
    this.#isOpening = true;
    if ((await open()) === false) {
      this.#isOpening = false;
      return undefined;
    }
    const writing = new Writing(name, origin);
    this.writings.push(writing);
    await wait(random.upTo(400));
    await this.write(writing, field, random);
    const findId = () => {
      const opened = listShown().filter((id) => id && !known.includes(id));
      // While mails are being deleted, a second click can be for a reply to the next one.
      const inFront = opened.find((id = '') => findCompose(id)?.contains(document.activeElement));
      return inFront ?? opened[0] ?? listShown().find((id) => id === same?.composeId);
    };
    for (let round = 0; round < 400 && !findId(); round++) await wait(15);
    this.#isOpening = false;
    writing.composeId = findId();
    if (writing.composeId && writing.composeId !== same?.composeId) return writing;
    this.writings.splice(this.writings.indexOf(writing), 1);
    if (same && writing.composeId) {
      same.join(writing);
      return same;
    }
    // A question that was there first keeps the keys from whatever is behind it.
    this.otherWords.push(...writing.typed.map(({ text }) => text));
    if (findQuestion()) return undefined;
    const focused = document.activeElement?.outerHTML.slice(0, 200);
    const tabs = this.window.tabController.tabInfos.map(({ key }) => key);
    this.note(`  tabs: ${tabs}; focus: ${focused}`);
    this.complain(`${name} didn't open`);
    return undefined;
  }

  /** Takes a send back, if its notice still shows, and goes on in the page that opens. */
  async undoSend(random: Random): Promise<void> {
    await this.waitFor(findUndoSend, random);
    await wait(random.upTo(2500));
    const { tabController } = this.window;
    const keys = new Set(tabController.tabInfos.map(({ key }) => key));
    const button = findUndoSend();
    if (!button) return;
    this.note('undoes the send');
    if (!(await this.click(button))) return;
    const findKey = () =>
      tabController.tabInfos.find(({ key }) => key.startsWith('compose:') && !keys.has(key))?.key;
    for (let round = 0; round < 400 && !findKey(); round++) await wait(15);
    const composeId = findKey()?.slice('compose:'.length) ?? '';
    const findPage = () => findCompose(composeId);
    for (let round = 0; round < 400 && !findPage()?.textContent.includes('Send'); round++) {
      await wait(15);
    }
    const hasFailed = () => textOf(findPage()).includes("Sending couldn't be undone");
    const isOpen = () => findBody(findPage() ?? document.createElement('div'));
    for (let round = 0; round < 400 && !hasFailed() && !isOpen(); round++) await wait(15);
    const page = findPage();
    // It was perhaps the notice of another mail.
    const reopened = page && this.writings.find((one) => one.isIn(readCompose(page)));
    this.note(`  ${reopened?.name ?? 'nothing'} is open again`);
    if (!reopened) return;
    reopened.composeId = composeId;
    reopened.sends.length = 0;
  }

  /** The user has agreed to lose the mail that they are closing, in a tab or small window. */
  discardOpenMail(): void {
    if (this.closing) this.closing.isDiscarded = true;
  }

  noteSend(writing: Writing): void {
    const compose = findCompose(writing.composeId ?? '');
    if (compose) writing.sends.push(readCompose(compose));
  }

  /** Returns what has reached the field: a form that is being saved takes no input. */
  async typeInto(field: HTMLElement, text: string, random: Random): Promise<string> {
    this.#landed = '';
    this.#typingField = field;
    await this.type(text, random);
    this.#typingField = undefined;
    return this.#landed;
  }

  /** The question in front, once the user has had the time to read it. */
  findReadQuestion(): HTMLElement | undefined {
    const element = findQuestion();
    if (!element) this.#question = undefined;
    else if (this.#question?.element !== element) {
      this.#question = { element, shownAt: performance.now() };
      this.note(`  (sees “${textOf(element).slice(0, 100)}”)`);
    }
    const isRead = this.#question && performance.now() - this.#question.shownAt > readingMs;
    return isRead ? element : undefined;
  }

  listWords(): string[] {
    const typed = this.writings.flatMap((writing) => writing.typed.map(({ text }) => text));
    return [...typed, ...this.otherWords, ...this.forms.flatMap(({ words }) => words)].flatMap(
      findWords,
    );
  }
}
