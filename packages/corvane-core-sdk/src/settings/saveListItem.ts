import type { EitherResult } from 'corvane-err-utils';
import { confirmIfLost } from 'corvane-utils';
import type { CreationForm, CreationGuard } from '../base/CreationGuard.ts';
import type { SettingsDeps } from './SettingsModel.ts';

/**
 * Creates an item without an id, and changes the one with the given id. Neither is sent again after a
 * lost response, but looked for.
 */
export function saveListItem<Item extends { id?: string }, Saved extends { id: string }>(
  { globalEventBus }: Pick<SettingsDeps, 'globalEventBus'>,
  item: Item,
  {
    creations,
    form,
    identify,
    find,
    write,
  }: {
    creations: CreationGuard<Item>;
    form?: CreationForm;
    /** As for a `CreationGuard`. */
    identify: (item: Item) => readonly string[];
    /** Looks for any item like a new one, and for a changed one under its own id. */
    find: (item: Item) => Promise<EitherResult<Saved | undefined>>;
    write: (item: Item) => Promise<EitherResult<Saved>>;
  },
): Promise<EitherResult<Saved>> {
  function change(id: string) {
    const changed = { ...item, id };
    return confirmIfLost(
      () => write(changed),
      () => find(changed),
    );
  }
  if (item.id) return change(item.id);
  return creations.create<Saved, Saved>(globalEventBus, {
    content: JSON.stringify(item),
    form,
    sent: item,
    identify,
    find,
    save: (found) => (found ? change(found.id) : write(item)),
  });
}
