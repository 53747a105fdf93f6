import type { connectTestBackend } from 'corvane-testing/browser';
import { mouse, pointIn } from 'corvane-testing/device';
import type { renderMainWindow } from 'corvane-testing/feature';
import type { Random } from '../writing/random.ts';
import type { Form } from './formKinds.ts';
import { press, type } from './keyboard.ts';
import { type MailChange, MailCommands } from './MailCommands.ts';
import {
  findButton,
  findCompose,
  findQuestion,
  findRows,
  isListFocused,
  readCompose,
  readMarked,
  subjectOf,
  textOf,
} from './screen.ts';
import { type Field, findWords, Writing } from './Writing.ts';

type Backend = Awaited<ReturnType<typeof connectTestBackend>>;
type MainWindow = Awaited<ReturnType<typeof renderMainWindow>>;

/** What the presses of a step are meant for. */
type Intent = 'list' | 'text' | 'form' | 'question' | 'other';

/** Nobody sees and clicks in less time. */
const reactionMs = 80;
const readingMs = 700;

export const wait = (milliseconds: number) =>
  new Promise<void>((resolve) => setTimeout(resolve, milliseconds));

export interface Folder {
  id: string;
  name: string;
  subjects: readonly string[];
}

/** Works in the main window with real input, and knows what each press was meant for. */
export class ImpatientUser {
  readonly backend: Backend;
  readonly window: MainWindow;
  readonly mails = new MailCommands();
  readonly writings: Writing[] = [];
  readonly report: string[] = [];
  readonly problems: string[] = [];
  /** Words that were typed into other fields than those of mails. */
  readonly otherWords: string[] = [];
  readonly forms: Form[] = [];
  readonly folders: readonly Folder[];
  readonly subjects = new Map<string, string>();
  /** Whether the service holds each mail for a moment. */
  canUndo = false;
  runningRequests = 0;
  lastRequestAt = 0;

  readonly #startedAt = performance.now();
  readonly #listeners = new AbortController();
  #intent: Intent = 'other';
  #lastHit?: Element;
  #whenHit?: () => void;
  #question?: { element: Element; shownAt: number };
  #wordCount = 0;
  #typingField?: HTMLElement;
  #landed = '';

  constructor(backend: Backend, window: MainWindow, folders: readonly Folder[]) {
    this.backend = backend;
    this.folders = folders;
    this.window = window;
    const options = { capture: true, signal: this.#listeners.signal };
    globalThis.addEventListener('keydown', (event) => this.#watchKey(event), options);
    globalThis.addEventListener('mousedown', (event) => this.#watchMouse(event), options);
    globalThis.addEventListener('click', (event) => this.#watchClick(event), options);
  }

  dispose(): void {
    this.#listeners.abort();
  }

  note(text: string): void {
    const seconds = ((performance.now() - this.#startedAt) / 1000).toFixed(2);
    this.report.push(`${seconds.padStart(6)} ${text}`);
  }

  complain(problem: string): void {
    this.note(`!!! ${problem}`);
    this.problems.push(problem);
  }

  /** Remembers which mail an id belongs to; a moved mail has another. */
  #readRows(): void {
    for (const row of findRows()) {
      this.subjects.set(row.dataset.mailId ?? '', subjectOf(row));
      if (row.ariaCurrent === 'true') this.mails.see([subjectOf(row)]);
    }
  }

  #watchKey({ key, ctrlKey, target }: KeyboardEvent): void {
    this.#readRows();
    if (key.length === 1 && this.#typingField?.contains(target as Node)) this.#landed += key;
    if (this.#intent !== 'list') return;
    if (key === 'Delete' && isListFocused()) {
      const meant = this.mails.pressDelete(readMarked(), findRows().map(subjectOf));
      this.note(`  meant for ${meant.join(', ') || 'nothing'}`);
    } else if (key.startsWith('Arrow') || ctrlKey || key === 'Escape') {
      this.mails.moveOn();
    }
  }

  #watchMouse({ target }: MouseEvent): void {
    this.#readRows();
    this.#lastHit = target instanceof Element ? target : undefined;
    this.#whenHit?.();
    const row = this.#lastHit?.closest<HTMLElement>('[data-mail-id]');
    if (!row) return;
    this.mails.moveOn();
  }

  /** A key that presses a button clicks it, too. */
  #watchClick({ target, detail, isTrusted }: MouseEvent): void {
    const button = target instanceof Element ? target.closest('button') : undefined;
    if (!button || !isTrusted || this.#intent === 'question' || this.#intent === 'form') return;
    const dialog = button.closest('[role="dialog"][aria-modal="true"]');
    if (dialog) this.complain(`“${textOf(dialog)}” was answered by accident: ${textOf(button)}`);
    else if (this.#intent === 'text' && detail === 0) {
      this.complain(`typing has pressed “${button.ariaLabel ?? textOf(button)}”`);
    }
  }

  /** Called with each request of the page that changes mails. */
  watchRequest(change: MailChange, mailIds: readonly string[], details: string): string[] {
    this.#readRows();
    const subjects = mailIds.map((id) => this.subjects.get(id) ?? id);
    this.note(`  request: ${details} ${subjects.join(', ')}`);
    for (const subject of this.mails.checkRequest(change, subjects)) {
      this.complain(`“${subject}” was changed (${details}), but no press was meant for it`);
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
      ...options
    }: {
      intent?: Intent;
      /** Called as the button goes down. */
      whenHit?: () => void;
      at?: readonly [number, number];
      button?: 'right';
      held?: 'Control' | 'Shift';
    } = {},
  ): Promise<boolean> {
    if (!element) return false;
    const point = pointIn(element, ...at);
    await wait(reactionMs);
    this.#intent = intent;
    this.#lastHit = undefined;
    this.#whenHit = () => {
      if (this.#lastHit && element.contains(this.#lastHit)) whenHit?.();
    };
    await mouse.click(point, options);
    this.#whenHit = undefined;
    const hit = this.#lastHit as Element | undefined;
    return hit !== undefined && (element.contains(hit) || hit.contains(element));
  }

  async press(keys: string, intent: Intent = 'list', count = 1): Promise<void> {
    this.#intent = intent;
    await Promise.all(Array.from({ length: count }, () => press(keys)));
  }

  /** Users look for what they want to press next. */
  async waitFor(find: () => Element | undefined, random: Random): Promise<void> {
    const end = performance.now() + 2000 + random.upTo(1000);
    while (performance.now() < end && !find()) await wait(15);
  }

  createWords(random: Random): string {
    const letters = () => String.fromCharCode(97 + random.upTo(26));
    return Array.from(
      { length: 1 + random.upTo(4) },
      () => `q${++this.#wordCount}${letters()}${letters()}`,
    ).join(' ');
  }

  /** Types with pauses, as people do. */
  async type(text: string, random: Random): Promise<void> {
    for (const word of text.match(/\S+\s*/g) ?? []) {
      this.#intent = 'text';
      await type(word);
      await wait(random.upTo(250));
    }
  }

  async write(writing: Writing, field: Field, random: Random): Promise<void> {
    const text =
      field === 'to' ? `q${++this.#wordCount}to@harbour.example` : this.createWords(random);
    writing.typed.push({ field, text });
    this.note(`  types “${text}” into the ${field} of ${writing.name}`);
    await this.type(
      text + { to: ';', subject: ' ', body: random.pick([' ', '\n']) }[field],
      random,
    );
  }

  /** Opens a mail with a command, and begins to type at once. */
  async beginWriting(
    name: string,
    { field, open }: { field: Field; open: () => Promise<unknown> },
    random: Random,
  ): Promise<void> {
    const { tabController } = this.window;
    const oldKey = tabController.focusedTabKey;
    if ((await open()) === false) return;
    const writing = new Writing(name);
    this.writings.push(writing);
    await wait(random.upTo(400));
    await this.write(writing, field, random);
    const findKey = () => {
      const { focusedTabKey: key } = tabController;
      return key !== oldKey && key?.startsWith('compose:') ? key : undefined;
    };
    for (let round = 0; round < 400 && !findKey(); round++) await wait(15);
    writing.composeId = findKey()?.slice('compose:'.length);
    if (!writing.composeId && findQuestion()) {
      // The question was there first, and keeps the keys from whatever is behind it.
      this.writings.splice(this.writings.indexOf(writing), 1);
      this.otherWords.push(...writing.typed.map(({ text }) => text));
      return;
    }
    if (!writing.composeId) return this.complain(`${name} didn't open`);
    const same = this.writings.find(
      (other) => other !== writing && other.composeId === writing.composeId,
    );
    if (!same) return;
    // The same reply was open already.
    same.typed.push(...writing.typed);
    this.writings.splice(this.writings.indexOf(writing), 1);
  }

  /** Takes a send back, if its notice still shows, and goes on in the page that opens. */
  async undoSend(writing: Writing, random: Random): Promise<void> {
    const findUndo = () => findButton('Undo');
    await this.waitFor(findUndo, random);
    await wait(random.upTo(2500));
    const { tabController } = this.window;
    const keys = new Set(tabController.tabInfos.map(({ key }) => key));
    const button = findUndo();
    if (!button) return;
    this.note(`undoes the send of ${writing.name}`);
    if (!(await this.click(button))) return;
    const findKey = () =>
      tabController.tabInfos.find(({ key }) => key.startsWith('compose:') && !keys.has(key))?.key;
    for (let round = 0; round < 400 && !findKey(); round++) await wait(15);
    writing.composeId = findKey()?.slice('compose:'.length) ?? writing.composeId;
    const findPage = () => findCompose(writing.composeId ?? '');
    for (let round = 0; round < 400 && !findPage()?.textContent.includes('Send'); round++) {
      await wait(15);
    }
    const hasFailed = () => textOf(findPage()).includes("Sending couldn't be undone");
    const isOpen = () => findPage()?.querySelector('[aria-label="Message body"]');
    for (let round = 0; round < 400 && !hasFailed() && !isOpen(); round++) await wait(15);
    this.note(`  ${hasFailed() ? 'too late' : 'it is open again'}`);
    if (!hasFailed()) writing.sends.length = 0;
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
