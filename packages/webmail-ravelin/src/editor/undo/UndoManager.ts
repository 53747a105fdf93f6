import { createClass } from '../../class/createClass.ts';
import { eventTarget } from '../../events/eventTarget.ts';
import type { RangeAddress } from '../types.ts';

/** The body at one moment, with its caret. */
export interface UndoLevel {
  content: string;
  address: RangeAddress;
  /** What the host keeps outside of the text. */
  hostState?: string;
}

export interface LevelChange {
  type: 'add' | 'undo' | 'redo';
  /** The level that is now the current one. */
  level: UndoLevel;
}

declare module '../../events/KitEvents.ts' {
  interface KitEvents {
    ChangeLevel: LevelChange;
  }
}

/** A level as it is kept: with its embedded pictures aside, which can have megabytes. */
interface StoredLevel extends Omit<UndoLevel, 'content'> {
  /** The body, with a mark in the place of each picture. */
  text: string;
  /** The URLs of the pictures. Levels with the same picture share its URL. */
  pictures: readonly string[];
}

/** From one level to the next: only what differs. */
interface Step {
  start: number;
  removed: string;
  inserted: string;
  before: Omit<StoredLevel, 'text'>;
  after: Omit<StoredLevel, 'text'>;
}

/** Beyond this many characters, the oldest steps are forgotten. */
const maxLength = 20_000_000;

/** The history of a text. The first level is its base: there is nothing before it to go back to. */
export class UndoManager extends createClass({ Implements: [eventTarget] }) {
  static override className = 'UndoManager';

  declare private current: StoredLevel | null;
  declare private undoSteps: Step[];
  declare private redoSteps: Step[];
  declare private length: number;

  override initialize(config: object): void {
    super.initialize(config);
    this.clear();
  }

  clear(): void {
    this.current = null;
    this.undoSteps = [];
    this.redoSteps = [];
    this.length = 0;
  }

  isEmpty(): boolean {
    return this.current === null;
  }

  /** The text of the current level. */
  getContent(): string | undefined {
    return this.current ? toLevel(this.current).content : undefined;
  }

  /** A level with the same text only moves the caret. With `isReplace`, replaces the newest level. */
  addUndo(level: UndoLevel, isReplace?: boolean | 0 | 1): void {
    if (isReplace) this.dropUndo();
    const previous = this.current;
    const next = toStoredLevel(level, previous?.pictures);
    this.current = next;
    if (!previous || isSameContent(previous, next)) return;
    const step = createStep(previous, next);
    this.undoSteps.push(step);
    this.redoSteps = [];
    this.length += getStepLength(step);
    while (this.length > maxLength && this.undoSteps.length > 1) {
      this.length -= getStepLength(this.undoSteps.shift());
    }
    this.fire('ChangeLevel', { type: 'add', level });
  }

  canStep(direction: 'undo' | 'redo'): boolean {
    return (direction === 'undo' ? this.undoSteps : this.redoSteps).length > 0;
  }

  /** Where the caret goes when a later change is undone. */
  setAddress(address: RangeAddress): void {
    if (this.current) this.current = { ...this.current, address };
  }

  /** Forgets the newest level, as if it had never been there. */
  dropUndo(): void {
    const step = this.undoSteps.pop();
    if (!step || !this.current) return;
    this.length -= getStepLength(step);
    this.current = revert(step, this.current);
  }

  /** Returns whether there was a level to go back to. */
  undo(): boolean {
    const step = this.undoSteps.pop();
    if (!step || !this.current) return false;
    this.redoSteps.push(step);
    this.current = revert(step, this.current);
    this.fire('ChangeLevel', { type: 'undo', level: toLevel(this.current) });
    return true;
  }

  redo(): boolean {
    const step = this.redoSteps.pop();
    if (!step || !this.current) return false;
    this.undoSteps.push(step);
    const { start, removed, inserted, after } = step;
    const text = replaceAt(this.current.text, start, removed.length, inserted);
    this.current = { ...after, text };
    this.fire('ChangeLevel', { type: 'redo', level: toLevel(this.current) });
    return true;
  }
}

const pictureStart = 'data:image/';
const minPictureLength = 1000;
/** No HTML has this character. */
const pictureMark = '\0';

function toStoredLevel(
  { content, ...rest }: UndoLevel,
  known: readonly string[] = [],
): StoredLevel {
  const texts: string[] = [];
  const pictures: string[] = [];
  let textStart = 0;
  for (let start = content.indexOf(pictureStart); start >= 0; ) {
    const quote = content.indexOf('"', start);
    const end = quote < 0 ? content.length : quote;
    if (end - start >= minPictureLength) {
      const url = content.slice(start, end);
      texts.push(content.slice(textStart, start));
      // A slice would keep the whole body in memory.
      pictures.push(known.find((picture) => picture === url) ?? structuredClone(url));
      textStart = end;
    }
    start = content.indexOf(pictureStart, end);
  }
  texts.push(content.slice(textStart));
  return { ...rest, text: texts.join(pictureMark), pictures };
}

function toLevel({ text, pictures, ...rest }: StoredLevel): UndoLevel {
  const texts = text.split(pictureMark);
  return { ...rest, content: texts.map((part, index) => part + (pictures[index] ?? '')).join('') };
}

function isSameContent(a: StoredLevel, b: StoredLevel): boolean {
  return (
    a.text === b.text &&
    a.hostState === b.hostState &&
    a.pictures.length === b.pictures.length &&
    a.pictures.every((picture, index) => picture === b.pictures[index])
  );
}

/** What only this step keeps in memory. */
function getStepLength(step: Step | undefined): number {
  if (!step) return 0;
  const pictures = new Set(step.before.pictures).symmetricDifference(new Set(step.after.pictures));
  return [step.removed, step.inserted, ...pictures].reduce((sum, { length }) => sum + length, 0);
}

function createStep({ text: a, ...before }: StoredLevel, { text: b, ...after }: StoredLevel): Step {
  const shorter = Math.min(a.length, b.length);
  const start = countEqual(shorter, (from, to) => a.slice(from, to) === b.slice(from, to));
  const end = countEqual(
    shorter - start,
    (from, to) =>
      a.slice(a.length - to, a.length - from) === b.slice(b.length - to, b.length - from),
  );
  return {
    start,
    // A slice would keep the whole text in memory.
    removed: structuredClone(a.slice(start, a.length - end)),
    inserted: structuredClone(b.slice(start, b.length - end)),
    before,
    after,
  };
}

/** How far two texts are equal. Compares large pieces first, which takes the engine no time. */
function countEqual(limit: number, isEqual: (from: number, to: number) => boolean): number {
  let count = 0;
  for (let size = 2 ** 20; size >= 1; size /= 16) {
    while (count + size <= limit && isEqual(count, count + size)) count += size;
  }
  return count;
}

function revert({ start, removed, inserted, before }: Step, level: StoredLevel): StoredLevel {
  const text = replaceAt(level.text, start, inserted.length, removed);
  return { ...before, text };
}

function replaceAt(text: string, start: number, length: number, replacement: string): string {
  return text.slice(0, start) + replacement + text.slice(start + length);
}
