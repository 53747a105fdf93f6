import { type EitherResult, mayHaveArrived, ok } from 'corvane-err-utils';

/**
 * Keeps a lost response from leading to two of the same: the service may have created what was sent, so
 * the next attempt with the same name looks for it first, and changes it instead of creating another.
 */
export class CreationGuard<Sent> {
  /** By the owner, which lives as long as the account's SDK, and by name. */
  readonly #unconfirmed = new WeakMap<object, Map<string, Sent>>();

  async create<Created>(
    owner: object,
    {
      name,
      sent,
      find,
      save,
    }: {
      name: string;
      sent: Sent;
      /** Resolves to the id of what the earlier attempt has created, if it did. */
      find: (earlier: Sent) => Promise<EitherResult<string | undefined>>;
      save: (id: string | undefined) => Promise<EitherResult<Created>>;
    },
  ): Promise<EitherResult<Created>> {
    const unconfirmed = this.#unconfirmed.get(owner) ?? new Map<string, Sent>();
    this.#unconfirmed.set(owner, unconfirmed);
    const earlier = unconfirmed.get(name);
    const found = earlier === undefined ? ok(undefined) : await find(earlier);
    if (found.isErr()) return found;
    const saved = await save(found.value);
    if (saved.isOk()) unconfirmed.delete(name);
    else if (!found.value && mayHaveArrived(saved.value)) unconfirmed.set(name, sent);
    return saved;
  }
}
