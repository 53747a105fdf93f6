import { type EitherResult, isServiceUnreachable, mayHaveArrived } from 'corvane-err-utils';
import { mayBeDone, resendIfLost } from 'corvane-utils';

/**
 * The form from which something is created. Pass the same object when it is saved again, as the user may
 * have changed the content meanwhile.
 */
export interface CreationForm {
  /**
   * What its attempts have sent: each of them may have arrived. A restored form begins with those before,
   * also after a success, as the form may have had more to save.
   */
  sent?: readonly unknown[];
  /** Stores `sent` with the form's backup, as the application may end before the response. */
  backUp?(): Promise<unknown>;
}

interface Unconfirmed<Sent> {
  content: string;
  form: CreationForm;
  lookalikes?: string;
  /** What the attempts have sent: each of them may have arrived. */
  sent: Sent[];
}

/**
 * Keeps a lost response from leading to two of the same. The service may have created what was sent, so
 * it is looked for at once; if that isn't possible either, the next attempt from the same form, or with
 * the same content, looks for it first. What is found is changed instead of creating another.
 */
export class CreationGuard<Sent> {
  /** By the owner, which lives as long as the account's SDK. */
  readonly #unconfirmed = new WeakMap<object, Set<Unconfirmed<Sent>>>();
  /** Without a connection, further attempts for each of many files would add up to minutes. */
  #isOutOfReach = false;

  async create<Created, Found = string>(
    owner: object,
    {
      content,
      form = {},
      lookalikes,
      sent,
      identify,
      find,
      save,
    }: {
      /** All that a user could have typed, so that something else with the same name isn't replaced. */
      content: string;
      form?: CreationForm;
      /**
       * The same for all that `find` can't tell apart. Once another one is created, earlier attempts are no
       * longer looked for: better two of the same than one reported that doesn't exist.
       */
      lookalikes?: string;
      sent: Sent;
      /**
       * By what the user knows it, the name first. If a restored form has kept none of it, something else was
       * typed over what it had sent, which may exist and stays as it is.
       */
      identify?: (sent: Sent) => readonly (string | undefined)[];
      /** Resolves to what an attempt has created, if it did: usually its id. */
      find: (earlier: Sent) => Promise<EitherResult<Found | undefined>>;
      save: (found: Found | undefined) => Promise<EitherResult<Created>>;
    },
  ): Promise<EitherResult<Created>> {
    const unconfirmed = this.#unconfirmed.get(owner) ?? new Set();
    this.#unconfirmed.set(owner, unconfirmed);
    const earlier =
      unconfirmed.values().find((one) => one.form === form) ??
      unconfirmed.values().find((one) => one.content === content);
    const known = identify?.(sent);
    const isStillMeant = (one: Sent) =>
      !known || identify?.(one).some((text) => text && known.includes(text));
    // A form gets back only what it has sent itself, to the same guard.
    const earlierSent =
      earlier?.sent ?? ((form.sent ?? []) as readonly Sent[]).filter(isStillMeant);
    const allSent = [...earlierSent, sent];

    let existing: Found | undefined;
    for (const previous of earlierSent.toReversed()) {
      const found = await find(previous);
      if (found.isErr()) return found;
      existing = found.value;
      if (existing !== undefined) break;
    }
    form.sent = allSent;
    await form.backUp?.();
    const attempt = await save(existing);
    let saved = attempt;
    if (existing === undefined && attempt.isErr() && mayBeDone(attempt.value)) {
      const look = () => find(sent);
      const created = await (this.#isOutOfReach ? look() : resendIfLost(look));
      this.#isOutOfReach = created.isErr() && isServiceUnreachable(created.value);
      if (created.isOk() && created.value !== undefined) saved = await save(created.value);
    }
    const isSent = attempt.isOk() || mayHaveArrived(attempt.value);
    if (existing === undefined && isSent && lookalikes !== undefined) {
      for (const one of unconfirmed) {
        if (one !== earlier && one.lookalikes === lookalikes) unconfirmed.delete(one);
      }
    }
    if (saved.isOk()) {
      this.#isOutOfReach = false;
      if (earlier) unconfirmed.delete(earlier);
    } else if (isSent) {
      if (earlier) unconfirmed.delete(earlier);
      unconfirmed.add({ content, form, lookalikes, sent: allSent });
    } else {
      form.sent = earlierSent;
      await form.backUp?.();
    }
    return saved;
  }
}
