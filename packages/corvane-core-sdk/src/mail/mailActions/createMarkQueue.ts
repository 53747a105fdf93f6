import type { EitherResult } from 'corvane-err-utils';
import type { PendingChange } from '../../events/mailEvents.ts';

interface Mark<State> {
  /** The state of the items that the mark changes, as far as it is known. */
  before: Map<string, State>;
  /** Emits the change of these items. It may be called again. */
  show(pending: PendingChange): void;
  takeBack(before: ReadonlyMap<string, State>): void;
}

export type MarkQueue<State> = ReturnType<typeof createMarkQueue<State>>;

/** Shows marks at once, and takes back those that the service refuses. */
export function createMarkQueue<State>() {
  const running: { mark: Mark<State>; pending: PendingChange; response: Promise<unknown> }[] = [];
  /** The latest mark of each item, counted in their order. */
  const latest = new Map<string, number>();
  let count = 0;

  async function showWhileSending<Value>(
    mark: Mark<State>,
    send: () => Promise<EitherResult<Value>>,
    confirm: (value: Value) => void,
  ): Promise<EitherResult<Value>> {
    count++;
    for (const id of mark.before.keys()) latest.set(id, count);
    const callbacks = new Set<() => void>();
    const pending = { onSettled: (it: () => void) => void callbacks.add(it) };
    // Of two requests at the same time, the service could handle the later one first.
    const earlier = running.filter((it) => mark.before.keys().some((id) => it.mark.before.has(id)));
    const response = Promise.all(earlier.map((it) => it.response)).then(send);
    const entry = { mark, pending, response };
    running.push(entry);
    mark.show(pending);

    const result = await response;
    const [, ...later] = running.slice(running.indexOf(entry));
    running.splice(running.indexOf(entry), 1);
    for (const callback of callbacks) callback();
    if (result.isOk()) confirm(result.value);
    else {
      mark.takeBack(mark.before);
      // The next mark of the same item was made on top of a state that never came to be.
      for (const [id, state] of mark.before) {
        later.find((it) => it.mark.before.has(id))?.mark.before.set(id, state);
      }
    }
    // What the user has marked since stays on top.
    for (const it of later) it.mark.show(it.pending);
    return result;
  }

  /** Returns a function that tells whether an item has changed by a mark since. */
  function watch(): (id: string) => boolean {
    const countAtStart = count;
    return (id) => (latest.get(id) ?? 0) > countAtStart;
  }
  return Object.assign(showWhileSending, { watch });
}
