import type { BasicError } from 'corvane-err-utils';
import { ReactiveModel } from 'corvane-utils';
import type { EventBus } from '../events/eventBus.ts';
import type { UserSetting } from './records.ts';

export interface UserSettingValue {
  userSetting: Partial<UserSetting>;
  isLoading: boolean;
  error?: BasicError;
  inited: boolean;
}

/** Equal values stay the same objects, so that views which depend on them don't start over. */
function reuseEqual<Values extends object>(previous: Values, next: Values): Values {
  const result = { ...next };
  for (const key of Object.keys(next) as (keyof Values)[]) {
    if (JSON.stringify(next[key]) === JSON.stringify(previous[key])) result[key] = previous[key];
  }
  return result;
}

export class UserSettingReactiveModel extends ReactiveModel<UserSettingValue> {
  readonly #unsubscribe: () => void;
  #changesSinceStart: Partial<UserSetting> = {};

  constructor({ globalEventBus }: { globalEventBus: EventBus }) {
    super({ initValue: { userSetting: {}, isLoading: false, inited: false } });
    this.#unsubscribe = globalEventBus.on('UserSettingUpdate', (changes) => this.#apply(changes));
  }

  setInitValue(userSetting: Partial<UserSetting>): void {
    this.setValue({ ...this.value, userSetting, inited: true });
  }

  /**
   * Replaces cached settings with the service's. Changes made since the start win, because the
   * fresh profile may have been read before they were saved.
   */
  mergeFresh(fresh: Partial<UserSetting>): void {
    const { userSetting } = this.value;
    const merged = { ...userSetting, ...fresh, ...this.#changesSinceStart };
    this.setInitValue(reuseEqual(userSetting, merged));
  }

  override deactivate(): void {
    this.#unsubscribe();
  }

  #apply(changes: Partial<UserSetting>): void {
    this.#changesSinceStart = { ...this.#changesSinceStart, ...changes };
    const { userSetting } = this.value;
    const changed = reuseEqual(userSetting, { ...userSetting, ...changes });
    const keys = Object.keys(changes) as (keyof UserSetting)[];
    if (keys.every((key) => userSetting[key] === changed[key])) return;
    this.setValue({ ...this.value, userSetting: changed });
  }
}
