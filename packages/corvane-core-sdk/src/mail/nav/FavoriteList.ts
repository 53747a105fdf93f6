import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { NavigationShortcut, RequestClient } from 'corvane-request-routes';
import { withoutValue } from '../../base/withoutValue.ts';
import { isSameShortcut, type NavItemIdentity, toShortcut } from './shortcuts.ts';

type Shortcuts = readonly NavigationShortcut[];
type Edit = (shortcuts: Shortcuts) => Shortcuts;
type Outcome = Promise<EitherResult<undefined>>;

const notReady = (code: string) => err({ code, reason: 'local shortcut list not ready' });

const notListed = (code: string, { type, id }: NavItemIdentity) =>
  err({ code, reason: `${type} not exist in favorite list, id: ${id}` });

const without = (shortcuts: Shortcuts, shortcut: NavigationShortcut) =>
  shortcuts.filter((other) => !isSameShortcut(other, shortcut));

/**
 * Edits the favourites. The service stores only whole lists, so edits show at once but are saved
 * one at a time, each on top of the last saved list: a refused edit takes no other one with it.
 */
export class FavoriteList {
  readonly #requestClient: RequestClient;
  readonly #onChange: (shortcuts: Shortcuts) => void;
  readonly #unsavedEdits = new Set<Edit>();
  #saved: Shortcuts | undefined;
  #lastSave: Promise<unknown> = Promise.resolve();

  constructor(requestClient: RequestClient, onChange: (shortcuts: Shortcuts) => void) {
    this.#requestClient = requestClient;
    this.#onChange = onChange;
  }

  /** Takes the service's list and returns it with the unsaved edits applied. */
  load(saved: Shortcuts): Shortcuts {
    this.#saved = saved;
    return this.#applyEdits(saved);
  }

  async add(item: NavItemIdentity): Outcome {
    if (!this.#saved) return notReady(GlobalErrCode.MAIL_ADD_SHORTCUT_PARAM_ERROR);
    const shortcut = toShortcut(item);
    if (shortcut.isErr()) return shortcut;
    const isListed = (list: Shortcuts) =>
      list.some((other) => isSameShortcut(other, shortcut.value));
    return this.#save((list) => (isListed(list) ? list : [...list, shortcut.value]));
  }

  async remove(item: NavItemIdentity): Outcome {
    const code = GlobalErrCode.MAIL_REMOVE_SHORTCUT_PARAM_ERROR;
    if (!this.#saved) return notReady(code);
    const found = this.#find(item, code);
    if (found.isErr()) return found;
    if (found.value.always) {
      return err({
        code,
        reason: `${item.type} has isAlwaysFavorite=true property, cannot remove`,
      });
    }
    return this.#save((list) => without(list, found.value));
  }

  async move(item: NavItemIdentity, nextItem: NavItemIdentity | undefined): Outcome {
    if (!this.#saved)
      return notReady(GlobalErrCode.MAIL_MOVE_SHORTCUT_LOCAL_SHORTCUT_LIST_NOT_READY);
    const moved = this.#find(item, GlobalErrCode.MAIL_MOVE_SHORTCUT_PARAM_ERROR);
    if (moved.isErr()) return moved;
    const next = nextItem
      ? this.#find(nextItem, GlobalErrCode.MAIL_MOVE_SHORTCUT_PARAM_ERROR)
      : ok();
    if (next.isErr()) return next;
    if (next.value === moved.value) return ok();

    return this.#save((list) => {
      const others = without(list, moved.value);
      if (others.length === list.length) return list;
      const index = others.findIndex((other) => next.value && isSameShortcut(other, next.value));
      return others.toSpliced(index === -1 ? others.length : index, 0, moved.value);
    });
  }

  #find(item: NavItemIdentity, code: string): EitherResult<NavigationShortcut> {
    const shortcut = toShortcut(item);
    if (shortcut.isErr()) return shortcut;
    const found = this.#applyEdits(this.#saved).find((other) =>
      isSameShortcut(other, shortcut.value),
    );
    return found ? ok(found) : notListed(code, item);
  }

  #applyEdits(saved: Shortcuts = []): Shortcuts {
    return [...this.#unsavedEdits].reduce((list, edit) => edit(list), saved);
  }

  #save(edit: Edit): Outcome {
    this.#unsavedEdits.add(edit);
    this.#onChange(this.#applyEdits(this.#saved));
    const saving = this.#lastSave.then(async () => {
      const shortcuts = edit(this.#saved ?? []);
      const result = await this.#requestClient.request('NavigateSaveShortcutList', {
        shortcuts: JSON.stringify(shortcuts),
        app: 'go_mail',
      });
      this.#unsavedEdits.delete(edit);
      if (result.isOk()) this.#saved = result.value?.dataMap?.go_mail ?? shortcuts;
      else this.#onChange(this.#applyEdits(this.#saved));
      return withoutValue(result);
    });
    this.#lastSave = saving;
    return saving;
  }
}
