import { bindDeps } from '../base/bindDeps.ts';
import { keepModel } from '../base/keepModel.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { clearCalendarNotify, suspendCalendarNotify } from './calendarNotify.ts';
import { getBannerNoticeList } from './getBannerNoticeList.ts';
import { QuarantineAccountsReactiveModel } from './QuarantineAccountsReactiveModel.ts';

const checkBanStatus = ({ requestClient }: SdkDeps) => requestClient.request('GetBanStatus', {});

const getWebMailNewFeatureInfo = ({ requestClient }: SdkDeps) =>
  requestClient.request('GetWebMailNewFeatureInfo', {});

export function createNoticeSDK(deps: SdkDeps) {
  return {
    getQuarantineAccountsRM: keepModel(deps, () => new QuarantineAccountsReactiveModel(deps)),
    ...bindDeps(deps, {
      getBannerNoticeList,
      suspendCalendarNotify,
      clearCalendarNotify,
      checkBanStatus,
      getWebMailNewFeatureInfo,
    }),
  };
}
