import { createAttachmentSDK } from './attachment/createAttachmentSDK.ts';
import type { CoreSdkHostDeps } from './base/baseDeps.ts';
import { createLifetime } from './base/createLifetime.ts';
import { reportFailedWrites } from './base/followFailedWrites.ts';
import type { SdkDeps } from './base/sdkDeps.ts';
import { createCalendarSDK } from './calendar/createCalendarSDK.ts';
import { createDriveSDK } from './drive/createDriveSDK.ts';
import { createEventBus } from './events/eventBus.ts';
import { createGlobalConfigSDK } from './globalConfig/createGlobalConfigSDK.ts';
import { mergeFreshGlobalData, seedGlobalData } from './globalConfig/globalData.ts';
import { createGrayConfigApi } from './globalConfig/grayConfig.ts';
import type { GlobalData } from './globalConfig/records.ts';
import { createServerAbilityGetter } from './globalConfig/serverAbility.ts';
import { createGroupSDK } from './groups/createGroupSDK.ts';
import { createLogSDK } from './log/createLogSDK.ts';
import { WebmailDraftSessionService } from './mail/compose/drafts/WebmailDraftSessionService.ts';
import { createMailSDK } from './mail/createMailSDK.ts';
import { createMarkQueue } from './mail/mailActions/createMarkQueue.ts';
import { createRecountQueue } from './mail/mailActions/recountQueue.ts';
import { createNoticeSDK } from './notice/createNoticeSDK.ts';
import { createPeopleSDK } from './people/createPeopleSDK.ts';
import { createSettingsSDK } from './settings/createSettingsSDK.ts';
import { createTemplateSDK } from './templates/createTemplateSDK.ts';
import { getUserSettingFieldWithDeps } from './utils/readConfig.ts';

export interface CoreSdkInitResult {
  /** Releases the instance: its models stop, and later reads of the settings fail. */
  cleanup(): void;
  /** Merges newer start-up data into the same models. */
  applyFreshGlobalData(globalData: GlobalData): void;
}

/** Builds the SDK of one account. It sends no request until a view asks for a model. */
export function createCoreSdkInstance(host: CoreSdkHostDeps) {
  const { dispose, ...lifetime } = createLifetime();
  const eventBus = createEventBus();
  const requestClient = reportFailedWrites(host.requestClient);
  const shared = { ...host, ...lifetime, requestClient, globalEventBus: eventBus };
  const globalConfigSDK = createGlobalConfigSDK(shared);

  /** The account's email address can change. */
  function openForEachEmail<Storage>(open: (email: string) => Storage): () => Promise<Storage> {
    const opened = new Map<string, Storage>();
    return async () => {
      const email = await deps.getUserSettingField('email');
      const storage = opened.get(email) ?? open(email);
      opened.set(email, storage);
      return storage;
    };
  }

  const deps: SdkDeps = {
    ...shared,
    globalConfigSDK,
    grayConfig: createGrayConfigApi(host),
    getUserSettingRM: globalConfigSDK.getUserSettingRM,
    getSystemEnvRM: globalConfigSDK.getSystemEnvRM,
    getUserSettingField: (key) => getUserSettingFieldWithDeps(globalConfigSDK, key),
    getApiHostPrefix: () => host.apiOrigin,
    getDraftStorage: openForEachEmail(host.getDraftStorage),
    getEventBackupStorage: openForEachEmail(host.getEventBackupStorage),
    getFormBackupStorage: openForEachEmail(host.getFormBackupStorage),
    draftSessionService: new WebmailDraftSessionService(),
    getSignatureListRM: () => areas.settingsSDK.getSignatureListRM(),
    getSendersInfoRM: () => areas.settingsSDK.getSendersInfoRM(),
    getMailNavigationRM: () => areas.mailSDK.getNavigationRM(),
    getServerTaskListRM: () => areas.mailSDK.getServerTaskListRM(),
    recounts: createRecountQueue(shared),
    readMarks: createMarkQueue(),
    tagMarks: createMarkQueue(),
    getMailDetailAsync: (params) => areas.mailSDK.getMailDetailAsync(params),
    getCachedMailDetail: (mailId) => areas.mailSDK.getCachedMailDetail(mailId),
  };

  const areas = {
    globalConfigSDK,
    logSDK: createLogSDK(),
    mailSDK: createMailSDK(deps),
    settingsSDK: createSettingsSDK(deps),
    attachmentSDK: createAttachmentSDK(deps),
    driveSDK: createDriveSDK(deps),
    templateSDK: createTemplateSDK(deps),
    groupSDK: createGroupSDK(deps),
    calendarSDK: createCalendarSDK(deps),
    noticeSDK: createNoticeSDK(deps),
    peopleSDK: createPeopleSDK(deps),
  };

  let isInitialized = false;

  function init(
    { globalData }: { globalData: GlobalData },
    _configs?: { subscribeSignatureRefresh?: boolean },
  ): CoreSdkInitResult {
    const applyFreshGlobalData = (fresh: GlobalData) => mergeFreshGlobalData(areas, fresh);
    if (isInitialized) {
      console.error('CoreSDK is already initialized');
      return { cleanup: () => undefined, applyFreshGlobalData };
    }
    isInitialized = true;
    seedGlobalData(areas, globalData);
    return { cleanup: dispose, applyFreshGlobalData };
  }

  return {
    ...areas,
    init,
    eventBus,
    getServerAbility: createServerAbilityGetter(globalConfigSDK.getSystemEnvRM),
    /** For operations and models that a view builds itself. */
    deps,
  };
}

export type CoreSdkInstance = ReturnType<typeof createCoreSdkInstance>;
