import { err, GlobalErrCode } from 'corvane-err-utils';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { onFailedWrite, reportFailedWrites } from './followFailedWrites.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('refreshes after a failed write, but not after a load that failed itself', async () => {
  const failure = err({ code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR, reason: 'Offline' });
  const client = reportFailedWrites({ request: async () => failure });
  const refresh = vi.fn();
  onTestFinished(onFailedWrite(refresh));

  await client.request('SettingGeneralGetInternetCalendar', { isCreateNew: '0' });
  vi.runAllTimers();
  expect(refresh).not.toHaveBeenCalled();
  await client.request('SettingGeneralGetInternetCalendar', { isCreateNew: '1' });
  vi.runAllTimers();
  expect(refresh).toHaveBeenCalledOnce();
});
