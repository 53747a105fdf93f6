export type MailChange = 'relocate' | 'mark' | 'read' | 'unread';

interface Deletion {
  /** Pressed while the row before was on its way out. Void once the user marks another row. */
  isQueued: boolean;
  voidAt?: number;
  isRequested?: boolean;
}

/** A command that was on its way as the user went on may still arrive. */
const slackMs = 150;

/** Which mails the user's presses were meant for, and whether the client's requests agree. */
export class MailCommands {
  readonly #chosen: { change: MailChange; subjects: ReadonlySet<string> }[] = [];
  readonly #deletions = new Map<string, Deletion>();
  /** The service may have acted all the same. */
  readonly #failed = new Set<string>();
  /** Mails that were open once, which marks them as read. */
  readonly #seen = new Set<string>();

  /** The Delete key: `listed` has the rows in their order. Returns what it is meant for. */
  pressDelete(marked: readonly string[], listed: readonly string[]): readonly string[] {
    const [row = ''] = marked;
    if (marked.length !== 1 || !this.#isLeaving(row)) {
      for (const subject of marked) this.#deletions.set(subject, { isQueued: false });
      return marked;
    }
    const next = listed.slice(listed.indexOf(row) + 1).find((subject) => !this.#isLeaving(subject));
    if (next === undefined) return [];
    this.#deletions.set(next, { isQueued: true });
    return [next];
  }

  #isLeaving(subject: string): boolean {
    const deletion = this.#deletions.get(subject);
    return deletion !== undefined && deletion.voidAt === undefined;
  }

  /** A button or menu item that acts on these mails. */
  choose(change: MailChange, subjects: readonly string[]): void {
    this.#chosen.push({ change, subjects: new Set(subjects) });
  }

  /** The user marks another row. */
  moveOn(): void {
    const now = performance.now();
    for (const deletion of this.#deletions.values()) {
      if (deletion.isQueued && !deletion.isRequested) deletion.voidAt ??= now;
    }
  }

  see(subjects: readonly string[]): void {
    for (const subject of subjects) this.#seen.add(subject);
  }

  /** Returns the mails that a request changes although no press was meant for them. */
  checkRequest(change: MailChange, subjects: readonly string[]): string[] {
    const now = performance.now();
    return subjects.filter((subject) => {
      // An open mail that has moved meanwhile has an id that no row had.
      if (change === 'read' && (this.#seen.has(subject) || !subject.includes(' '))) return false;
      const deletion = change === 'relocate' ? this.#deletions.get(subject) : undefined;
      if (deletion) deletion.isRequested = true;
      const isVoid = deletion?.voidAt !== undefined && now - deletion.voidAt > slackMs;
      if (deletion && !isVoid) return false;
      return !this.#chosen.some((one) => one.change === change && one.subjects.has(subject));
    });
  }

  /** The mails may stay where they are: the next press is meant for them again. */
  fail(subjects: readonly string[]): void {
    for (const subject of subjects) {
      this.#deletions.delete(subject);
      this.#failed.add(subject);
    }
    for (const command of this.#chosen) {
      if (command.change !== 'relocate') continue;
      command.subjects = new Set([...command.subjects].filter((one) => !subjects.includes(one)));
    }
    this.moveOn();
  }

  /** Whether a press was meant to remove the mail from its folder, or may have been. */
  getFate(subject: string): 'goes' | 'may go' | 'stays' {
    const isChosen = this.#chosen.some(
      ({ change, subjects }) => change === 'relocate' && subjects.has(subject),
    );
    const deletion = this.#deletions.get(subject);
    if (isChosen || deletion?.isQueued === false) return 'goes';
    return deletion || this.#failed.has(subject) ? 'may go' : 'stays';
  }
}
