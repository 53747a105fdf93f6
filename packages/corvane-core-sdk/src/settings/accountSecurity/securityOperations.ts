import { SecurityOperationTypes } from 'corvane-interface';
import { confirmIfLost } from 'corvane-utils';
import { withoutValue } from '../../base/withoutValue.ts';
import { announce } from '../announce.ts';
import type { SettingsDeps } from '../SettingsModel.ts';
import {
  type SecurityAnswers,
  type VerificationCode,
  validateIdentifyByQuestions,
} from './identityChecks.ts';

export async function getAvaliableSecurityQuestions({ requestClient }: SettingsDeps) {
  const response = await requestClient.request('SettingsGetSecurityQuestions', {});
  return response.applyOnOk(({ questions = [] }) => questions);
}

export function setSecurityQuestions(
  deps: SettingsDeps,
  {
    question1,
    question2,
    answer1,
    answer2,
  }: Record<'question1' | 'question2' | 'answer1' | 'answer2', string>,
) {
  const write = deps.requestClient.request('SettingsSetAccountSecurityQuestions', {
    questionone: question1,
    questiontwo: question2,
    answerone: answer1,
    answertwo: answer2,
  });
  return announce(deps, write, 'SecurityQuestionsUpdate', { question1, question2 });
}

export function clearSecurityQuestions(deps: SettingsDeps) {
  return announce(
    deps,
    deps.requestClient.request('SettingsClearSecurityQuestions', {}),
    'SecurityQuestionsClear',
    {},
  );
}

/** `mobile` is "00", the region number and the local number. */
export function bindSecurityMobile(
  deps: SettingsDeps,
  { mobile, verificationCode }: { mobile: string; verificationCode: string },
) {
  const write = deps.requestClient.request('SettingsBindSecurityMobile', {
    mobile,
    code: verificationCode,
  });
  return announce(deps, write, 'SecurityMobileBind', {});
}

export function unbindSecurityMobile(deps: SettingsDeps, proof?: { checkCode: string }) {
  // The code serves once.
  const write = confirmIfLost<unknown>(
    () =>
      deps.requestClient.request(
        'SettingsUnbindSecurityMobile',
        proof ? { code: proof.checkCode } : {},
      ),
    async () =>
      (await deps.requestClient.request('SettingsGetSecurityMobile', {})).applyOnOk(
        ({ securityMobile }) => !securityMobile || undefined,
      ),
  );
  return announce(deps, write, 'SecurityMobileUnbind', {});
}

export function unbindSecurityMobileByQuestions(deps: SettingsDeps, answers: SecurityAnswers) {
  const write = validateIdentifyByQuestions(deps, {
    ...answers,
    operationType: SecurityOperationTypes.UnbindMobile,
  });
  return announce(deps, write, 'SecurityMobileUnbind', {});
}

export function removeOtp(deps: SettingsDeps, { id }: { id: string }) {
  return announce(
    deps,
    deps.requestClient.request('SettingRemoveOtp', { totpMethodId: id }),
    'OtpRemove',
    { id },
  );
}

export async function updatePasswordWithVerificationCode(
  { requestClient }: SettingsDeps,
  change: VerificationCode & { currentPassword: string; newPassword: string },
) {
  const { currentPassword, newPassword: password } = change;
  const result = await confirmIfLost<unknown>(
    () =>
      requestClient.request('SettingsUpdatePasswordWithVerificationCode', {
        origPassword: currentPassword,
        password,
        checkCode: change.verificationCode,
        checkCodeKey: change.verificationCodeKey,
      }),
    async () =>
      (await requestClient.request('SettingsValidateLoginPassword', { password })).applyOnOk(
        () => password !== currentPassword || undefined,
      ),
  );
  return withoutValue(result);
}

export interface MfaSettings {
  mfaEnabled: boolean;
  allowDisableMfa: boolean;
  availableMfaMethods: string[];
}

export async function getMfaSettings({ requestClient }: SettingsDeps) {
  const response = await requestClient.request('SettingsGetMfaSettings', {});
  return response.applyOnOk(
    ({ mfaEnabled, allowDisableMfa, mfaMethods = [] }): MfaSettings => ({
      mfaEnabled,
      allowDisableMfa,
      availableMfaMethods: mfaMethods.filter(({ enabled }) => enabled).map(({ type }) => type),
    }),
  );
}

export async function updateMfaSettings(
  { requestClient }: SettingsDeps,
  { mfaEnabled }: { mfaEnabled: boolean },
) {
  return withoutValue(await requestClient.request('SettingsUpdateMfaSettings', { mfaEnabled }));
}

export function unbindWechatAccount(
  deps: SettingsDeps,
  { wechatOpenId }: { wechatOpenId: string },
) {
  const write = deps.requestClient.request('SettingsUnbindWechat', { wechatOpenId });
  return announce(deps, write, 'WechatOfficialAccountBindStateChange', {});
}

export async function getCancelAccountUrl({ requestClient }: SettingsDeps) {
  const response = await requestClient.request('SettingsGetCancelAccountUrl', {});
  return response.applyOnOk(({ url }) => ({ url }));
}
