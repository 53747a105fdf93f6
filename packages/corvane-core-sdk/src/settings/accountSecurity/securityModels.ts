import type { EitherResult } from 'corvane-err-utils';
import type {
  AccountSecurityInfo,
  ClientPasswordEntry,
  OtpMethod,
  WechatAccount,
} from 'corvane-request-routes';
import { type SettingsDeps, SettingsModel } from '../SettingsModel.ts';

export class AccountSecurityInfoReactiveModel extends SettingsModel<Partial<AccountSecurityInfo>> {
  constructor(deps: SettingsDeps) {
    super(deps, {
      initial: {},
      async fetch() {
        const response = await deps.requestClient.request('SettingsGetAccountSecurityInfo', {});
        return response.applyOnOk(
          ({ question1, question2, clientPasswordStatus, passwordUpdateTime }) => ({
            question1,
            question2,
            clientPasswordStatus,
            passwordUpdateTime,
          }),
        );
      },
    });
    this.follow({
      SecurityQuestionsUpdate: (questions) => this.commit(questions),
      SecurityQuestionsClear: () => this.commit({ question1: undefined, question2: undefined }),
      ClientPasswordEnabledStatusUpdate: ({ status }) =>
        this.commit({ clientPasswordStatus: status }),
    });
  }
}

/** `securityMobile` is the bound number as the service shows it, partly masked. */
export class SecurityMobileReactiveModel extends SettingsModel<{ securityMobile?: string }> {
  constructor(deps: SettingsDeps) {
    super(deps, {
      initial: {},
      async fetch() {
        const response = await deps.requestClient.request('SettingsGetSecurityMobile', {});
        return response.applyOnOk(({ securityMobile }) => ({ securityMobile }));
      },
    });
    this.follow({
      SecurityMobileBind: () => void this.reload({ isSilence: true }),
      SecurityMobileUnbind: () => this.#unbindMobileReducer(),
    });
  }

  #unbindMobileReducer(): void {
    this.commit({ securityMobile: undefined });
  }
}

export class OtpListReactiveModel extends SettingsModel<{ otpList: readonly OtpMethod[] }> {
  constructor(deps: SettingsDeps) {
    super(deps, {
      initial: { otpList: [] },
      async fetch() {
        const response = await deps.requestClient.request('SettingGetOtpList', {});
        return response.applyOnOk(({ totpMethods = [] }) => ({ otpList: totpMethods }));
      },
    });
    this.follow({ OtpRemove: ({ id }) => this.#otpListRemoveReducer(id) });
  }

  #otpListRemoveReducer(removedId: string): void {
    this.commit({ otpList: this.value.otpList.filter(({ id }) => id !== removedId) });
  }
}

export interface WechatInfo {
  boundAccounts: readonly WechatAccount[];
  wechatEnabled: boolean;
  wechatOfficialAccountQrCodeUrl: string;
}

export class WechatInfoReactiveModel extends SettingsModel<{ wechatInfo?: WechatInfo }> {
  constructor(deps: SettingsDeps) {
    super(deps, {
      initial: {},
      async fetch() {
        const response = await deps.requestClient.request('SettingsGetWechatInfo', {});
        return response.applyOnOk(({ accounts = [], wechatEnabled, wechatQrCode }) => ({
          wechatInfo: {
            boundAccounts: accounts,
            wechatEnabled,
            wechatOfficialAccountQrCodeUrl: wechatQrCode,
          },
        }));
      },
    });
    // The service also pushes this event when the QR code has been scanned.
    this.follow({
      WechatOfficialAccountBindStateChange: () => void this.reload({ silence: true }),
    });
  }

  override reload({
    silence,
    isSilence = silence,
  }: {
    silence?: boolean;
    isSilence?: boolean;
  } = {}) {
    return super.reload({ isSilence });
  }
}

type ClientPasswords = { passwords: readonly ClientPasswordEntry[] };

export async function fetchClientPasswords(
  { requestClient }: SettingsDeps,
  version: 'v1' | 'v2',
): Promise<EitherResult<ClientPasswords>> {
  if (version === 'v2') {
    const response = await requestClient.request('SettingsV2GetClientPasswordList', {});
    return response.applyOnOk(({ items = [] }) => ({ passwords: items }));
  }
  const response = await requestClient.request('SettingsGetClientPasswordList', {});
  return response.applyOnOk(({ dataList = [] }) => ({
    passwords: dataList.map(({ dpId, description, createTime }) => ({
      id: dpId,
      description,
      createTime,
    })),
  }));
}

export class ClientPasswordListReactiveModel extends SettingsModel<ClientPasswords> {
  constructor(deps: SettingsDeps, version: 'v1' | 'v2') {
    super(deps, { initial: { passwords: [] }, fetch: () => fetchClientPasswords(deps, version) });
    this.follow({
      ClientPasswordAdd: this.refresh,
      ClientPasswordUpdate: this.refresh,
      ClientPasswordRemove: (removed) =>
        this.commit({ passwords: this.value.passwords.filter(({ id }) => id !== removed.id) }),
    });
  }
}
