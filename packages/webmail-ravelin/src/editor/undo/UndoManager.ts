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

/** From one level to the next: only what differs, since a body can have megabytes of pictures. */
interface Step {
  start: number;
  removed: string;
  inserted: string;
  before: Omit<UndoLevel, 'content'>;
  after: Omit<UndoLevel, 'content'>;
}

/** Beyond this many characters, the oldest steps are forgotten. */
const maxLength = 20_000_000;

/** The history of a text. The first level is its base: there is nothing before it to go back to. */
export class UndoManager extends createClass({ Implements: [eventTarget] }) {
  static override className = 'UndoManager';

  declare private current: UndoLevel | null;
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

  /** A level with the same text only moves the caret. With `isReplace`, replaces the newest level. */
  addUndo(level: UndoLevel, isReplace?: boolean | 0 | 1): void {
    if (isReplace) this.dropUndo();
    if (!this.current) {
      this.current = level;
      return;
    }
    const { content, hostState } = this.current;
    if (level.content === content && level.hostState === hostState) {
      this.current = level;
      return;
    }
    const step = createStep(this.current, level);
    this.current = level;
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
    this.fire('ChangeLevel', { type: 'undo', level: this.current });
    return true;
  }

  redo(): boolean {
    const step = this.redoSteps.pop();
    if (!step || !this.current) return false;
    this.undoSteps.push(step);
    const { start, removed, inserted, after } = step;
    const content = replaceAt(this.current.content, start, removed.length, inserted);
    this.current = { ...after, content };
    this.fire('ChangeLevel', { type: 'redo', level: this.current });
    return true;
  }
}

function getStepLength(step: Step | undefined): number {
  return step ? step.removed.length + step.inserted.length : 0;
}

function createStep(
  { content: a, ...before }: UndoLevel,
  { content: b, ...after }: UndoLevel,
): Step {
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

function revert({ start, removed, inserted, before }: Step, level: UndoLevel): UndoLevel {
  const content = replaceAt(level.content, start, inserted.length, removed);
  return { ...before, content };
}

function replaceAt(text: string, start: number, length: number, replacement: string): string {
  return text.slice(0, start) + replacement + text.slice(start + length);
}
