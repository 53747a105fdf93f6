import type { EitherResult } from 'corvane-err-utils';
import { withoutValue } from '../base/withoutValue.ts';
import type { GlobalEventName } from '../events/eventNames.ts';
import type { GlobalEvents } from '../events/globalEvents.ts';
import type { SettingsDeps } from './SettingsModel.ts';

/** Waits for a write and emits its event if it succeeded. */
export async function announce<Name extends GlobalEventName>(
  { globalEventBus }: SettingsDeps,
  write: Promise<EitherResult<unknown>>,
  name: Name,
  payload: GlobalEvents[Name],
): Promise<EitherResult<undefined>> {
  const result = await write;
  if (result.isOk()) globalEventBus.emit(name, payload);
  return withoutValue(result);
}
