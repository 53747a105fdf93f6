/** What a command does to mails. The Delete key and "Delete" move them, too. */
export type MailChange = 'mark' | 'read' | 'unread' | `to ${string}`;

const toDeleted = 'to Deleted';
const isMove = (change: MailChange) => change.startsWith('to ');

interface Deletion {
  /** Pressed while the row before was on its way out. Void once the user marks another row. */
  isQueued: boolean;
  voidAt?: number;
  isRequested?: boolean;
}

/** More mails are moved in several requests, with a dialog that can stop and repeat them. */
const mostAtOnce = 15;

/** The client sends a request again whose response got lost, before it gives up. */
const mostAttempts = 3;

/** A command that was on its way as the user went on may still arrive. */
const slackMs = 150;

/** After ticked rows have gone, another press of Delete was meant for them, not for the row in their place. */
const reactionMs = 400;

/** Which mails the user's presses were meant for, and whether the client's requests agree. */
export class MailCommands {
  readonly #chosen: { change: MailChange; subjects: ReadonlySet<string> }[] = [];
  readonly #deletions = new Map<string, Deletion>();
  /** The folders that presses were meant to move each mail to, by its subject. */
  readonly #destinations = new Map<string, string[]>();
  /** Moved by presses that no request has followed yet. */
  readonly #waiting = new Set<string>();
  /** On their way to a folder: the Delete key leaves them alone. */
  readonly #moving = new Set<string>();
  /** Mails that may have moved or not, as after a lost response or a cancelled question. */
  readonly #uncertain = new Set<string>();
  /** How often their request got no response. */
  readonly #lost = new Map<string, number>();
  /** The rows at the last press of Delete. */
  #lastListed: readonly string[] = [];
  #isDeletingTicked = false;
  /** Mails that were open once, which marks them as read. */
  readonly #seen = new Set<string>();

  /**
   * The Delete key: `listed` has the rows in their order, and `msSinceTicks` is 0 while some are
   * ticked. Returns what it is meant for.
   */
  pressDelete(
    marked: readonly string[],
    listed: readonly string[],
    msSinceTicks: number,
  ): readonly string[] {
    this.doubt(marked.filter((subject) => this.#moving.has(subject)));
    const isAfterTicks = msSinceTicks > 0 && msSinceTicks < reactionMs + slackMs;
    if (isAfterTicks && this.#isDeletingTicked && msSinceTicks < reactionMs - slackMs) return [];
    const leaving = [...this.#deletions.keys()].filter((subject) => this.#isLeaving(subject));
    // The row can have left the list before the response has come.
    const [row = this.#lastListed.findLast((subject) => leaving.includes(subject)) ?? ''] = marked;
    if (listed.includes(row) || !leaving.includes(row)) this.#lastListed = listed;
    if (marked.length > 1 || !leaving.includes(row)) {
      this.moveOn();
      this.#isDeletingTicked = msSinceTicks === 0;
      this.#expectMove(toDeleted, marked);
      if (isAfterTicks) this.doubt(marked);
      for (const subject of marked) this.#deletions.set(subject, { isQueued: false });
      if (marked.length > mostAtOnce) {
        this.#chosen.push({ change: toDeleted, subjects: new Set(marked) });
      }
      return marked;
    }
    // Further presses on a ticked row are meant for that one.
    if (msSinceTicks === 0) return [];
    const next = this.#lastListed
      .slice(this.#lastListed.indexOf(row) + 1)
      .find((subject) => !leaving.includes(subject));
    if (next === undefined) return [];
    this.#expectMove(toDeleted, [next]);
    this.#uncertain.add(next);
    this.#deletions.set(next, { isQueued: true });
    return [next];
  }

  #expectMove(change: MailChange, subjects: readonly string[]): void {
    for (const subject of subjects) {
      const folders = this.#destinations.get(subject) ?? [];
      this.#destinations.set(subject, [...folders, change.slice('to '.length)]);
      this.#waiting.add(subject);
    }
  }

  #isLeaving(subject: string): boolean {
    const deletion = this.#deletions.get(subject);
    return deletion !== undefined && deletion.voidAt === undefined;
  }

  /** A button, menu item or folder that the user has chosen for these mails. */
  choose(change: MailChange, subjects: readonly string[]): void {
    this.#chosen.push({ change, subjects: new Set(subjects) });
    if (!isMove(change)) return;
    // Of two commands for the same mail, either can be the last to reach the service.
    const isOnItsWay = (subject: string) =>
      this.#waiting.has(subject) || this.#moving.has(subject) || this.#isLeaving(subject);
    this.doubt(subjects.filter(isOnItsWay));
    this.#expectMove(change, subjects);
    for (const subject of subjects) this.#moving.add(subject);
  }

  /** The user marks another row, unless it is on its way out, too. */
  moveOn(marked?: string): void {
    if (marked !== undefined && this.#isLeaving(marked)) return;
    this.#isDeletingTicked = false;
    const now = performance.now();
    for (const deletion of this.#deletions.values()) {
      if (deletion.isQueued && !deletion.isRequested) deletion.voidAt ??= now;
    }
  }

  /** The service is asked where a conversation has mail. From then on, only a question can stop its deletion. */
  begin(subject: string): void {
    const deletion = this.#deletions.get(subject);
    if (!deletion || this.#isVoid(deletion)) return;
    deletion.isRequested = true;
    deletion.voidAt = undefined;
  }

  readonly #isVoid = ({ voidAt }: Deletion) =>
    voidAt !== undefined && performance.now() - voidAt > slackMs;

  see(subjects: readonly string[]): void {
    for (const subject of subjects) this.#seen.add(subject);
  }

  /** Returns the mails that a request changes although no press was meant for them. */
  checkRequest(change: MailChange, subjects: readonly string[]): string[] {
    if (isMove(change)) for (const subject of subjects) this.#waiting.delete(subject);
    return subjects.filter((subject) => {
      // An open mail that has moved meanwhile has an id that no row had.
      if (change === 'read' && (this.#seen.has(subject) || !subject.includes(' '))) return false;
      // It was still listed when the menu opened.
      const isOnItsWay = this.#isLeaving(subject) || this.#moving.has(subject);
      if (!isMove(change) && isOnItsWay) return false;
      const deletion = change === toDeleted ? this.#deletions.get(subject) : undefined;
      if (deletion) deletion.isRequested = true;
      if (deletion && !this.#isVoid(deletion)) return false;
      return !this.#chosen.some((one) => one.change === change && one.subjects.has(subject));
    });
  }

  /** Nobody knows whether a command reaches these mails. */
  doubt(subjects: Iterable<string>): void {
    for (const subject of subjects) this.#uncertain.add(subject);
  }

  endWell(subjects: readonly string[]): void {
    this.#settle(subjects);
    if (!subjects.some((subject) => this.#deletions.has(subject))) return;
    // The client goes on to the next press of Delete, which no click calls off any more.
    const next = [...this.#deletions.values()].find(
      ({ isQueued, isRequested, voidAt }) => isQueued && !isRequested && voidAt === undefined,
    );
    if (next) next.isRequested = true;
  }

  #settle(subjects: readonly string[]): void {
    for (const subject of subjects) {
      this.#lost.delete(subject);
      this.#moving.delete(subject);
    }
  }

  /** A request has failed, or only its response was lost. */
  endInError(subjects: readonly string[], { isLost }: { isLost: boolean }): void {
    const attempts = 1 + Math.max(0, ...subjects.map((subject) => this.#lost.get(subject) ?? 0));
    this.#settle(subjects);
    if (isLost && attempts < mostAttempts) {
      for (const subject of subjects) this.#lost.set(subject, attempts);
      this.doubt(subjects);
      // When it is sent again, the service may not find what it has moved already. If another command has moved
      // one of the mails, the others are requested one by one.
    } else if (!isLost && (attempts > 1 || subjects.some((one) => this.#uncertain.has(one)))) {
      this.doubt(subjects);
    } else this.fail(subjects);
  }

  /** The mails may stay where they are: the next press is meant for them again. */
  fail(subjects: readonly string[]): void {
    for (const subject of subjects) {
      this.#deletions.delete(subject);
      this.#uncertain.add(subject);
    }
    for (const command of this.#chosen) {
      if (!isMove(command.change)) continue;
      if (command.subjects.size > mostAtOnce) {
        this.doubt(command.subjects);
        continue;
      }
      command.subjects = new Set([...command.subjects].filter((one) => !subjects.includes(one)));
    }
    this.moveOn();
  }

  /**
   * The user has cancelled a question about mails that were to move, or it couldn't be asked. Without a
   * question in sight, nobody knows whether there would have been one. One about a single mail names it.
   */
  callOff({ isCertain = true, named = [] as readonly string[] } = {}): void {
    const about = named.filter((subject) => this.#waiting.has(subject));
    const subjects = about.length > 0 ? about : [...this.#waiting];
    const chosen = isCertain ? [] : this.#chosen.map((one) => ({ ...one }));
    this.fail(subjects);
    this.#chosen.push(...chosen);
    // Another command may still be on its way.
    this.#chosen.push({ change: toDeleted, subjects: new Set(subjects) });
  }

  /** Like `findFolders`, for a mail whose latest move may not have been requested yet. */
  findListedFolders(subject: string, home: string): readonly string[] {
    if (!this.#waiting.has(subject)) return this.findFolders(subject, home);
    return [home, ...(this.#destinations.get(subject) ?? [])];
  }

  /** Returns the folders that a mail of the given one can be in by now. */
  findFolders(subject: string, home: string): readonly string[] {
    const folders = this.#destinations.get(subject) ?? [];
    const isMoved = folders.length > 0 && !this.#uncertain.has(subject);
    return isMoved ? folders.slice(-1) : [home, ...folders];
  }
}
