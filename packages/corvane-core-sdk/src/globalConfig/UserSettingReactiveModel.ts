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
    this.setInitValue({ ...this.value.userSetting, ...fresh, ...this.#changesSinceStart });
  }

  override deactivate(): void {
    this.#unsubscribe();
  }

  #apply(changes: Partial<UserSetting>): void {
    this.#changesSinceStart = { ...this.#changesSinceStart, ...changes };
    const { userSetting } = this.value;
    const keys = Object.keys(changes) as (keyof UserSetting)[];
    if (keys.every((key) => userSetting[key] === changes[key])) return;
    this.setValue({ ...this.value, userSetting: { ...userSetting, ...changes } });
  }
}
