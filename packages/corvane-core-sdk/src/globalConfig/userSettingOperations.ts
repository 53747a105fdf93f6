import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { getReactiveValueUntil } from 'corvane-utils';
import type { BaseDeps } from '../base/baseDeps.ts';
import type { UserSetting } from './records.ts';
import type { UserSettingReactiveModel } from './UserSettingReactiveModel.ts';

type WriteDeps = Pick<BaseDeps, 'requestClient' | 'globalEventBus'>;

const disposed = () =>
  err({
    code: GlobalErrCode.GLOBAL_SETTINGS_DISPOSED,
    reason: 'The settings SDK has been disposed.',
  });

/** Waits for the settings. With `select`, resolves to those of the keys that are set. */
export async function getLatestUserSetting(
  deps: { isDisposed(): boolean; getUserSettingRM(): UserSettingReactiveModel },
  select?: readonly (keyof UserSetting)[],
): Promise<EitherResult<Partial<UserSetting>>> {
  if (deps.isDisposed()) return disposed();
  const model = deps.getUserSettingRM();
  await getReactiveValueUntil(model, ({ userSetting }) => Object.keys(userSetting).length > 0);
  if (deps.isDisposed()) return disposed();

  const { userSetting } = model.value;
  if (!select) return ok(userSetting);
  const keys = select.filter((key) => key in userSetting);
  return ok(Object.fromEntries(keys.map((key) => [key, userSetting[key]])));
}

function save({ requestClient }: WriteDeps, changes: Partial<UserSetting>) {
  return requestClient.request('SettingGeneralUpdateSettings', {
    allSettings: JSON.stringify(changes),
  });
}

/** Shows the change at once and saves it in the background. A failure is not rolled back. */
export function updateUserSetting(deps: WriteDeps, changes: Partial<UserSetting>): void {
  deps.globalEventBus.emit('UserSettingUpdate', changes);
  void save(deps, changes).then((result) => {
    if (result.isErr()) console.error('Could not save the user settings', result.value);
  });
}

/** Shows the change once the service has saved it. */
export async function updateUserSettingAsync(
  deps: WriteDeps,
  changes: Partial<UserSetting>,
): Promise<EitherResult<undefined>> {
  const result = await save(deps, changes);
  if (result.isErr()) return result;
  deps.globalEventBus.emit('UserSettingUpdate', changes);
  return ok();
}
