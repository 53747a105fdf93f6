import { SecurityOperationTypes } from 'corvane-interface';
import type { SensitiveAction } from 'corvane-request-routes';
import { withoutValue } from '../../base/withoutValue.ts';
import type { SettingsDeps } from '../SettingsModel.ts';

/** The code that the user read from the verification image, and the key of that image. */
export interface VerificationCode {
  verificationCode: string;
  verificationCodeKey: string;
}

export interface SecurityAnswers extends VerificationCode {
  questionAnswer1: string;
  questionAnswer2: string;
}

type ForOperation = { operationType: SecurityOperationTypes };

/** `imageSrc` is relative to the API origin; each load of the image shows a new code. */
export async function getVerificationCodeInfo({ requestClient }: SettingsDeps) {
  const response = await requestClient.request('SettingsGetVerificationCodeInfo', {});
  return response.applyOnOk(({ checkCodeKey, imagePath }) => ({
    verificationCodeKey: checkCodeKey,
    imageSrc: imagePath,
  }));
}

export async function validateIdentifyByQuestions(
  { requestClient }: SettingsDeps,
  answers: SecurityAnswers & ForOperation,
) {
  return withoutValue(
    await requestClient.request('SettingsValidateIdentifyByQuestions', {
      answerone: answers.questionAnswer1,
      answertwo: answers.questionAnswer2,
      checkCode: answers.verificationCode,
      checkCodeKey: answers.verificationCodeKey,
      operateType: answers.operationType,
    }),
  );
}

/** Texts a code to the security mobile, or to `mobile` when that is about to be bound. */
export async function sendCheckCodeToMobile(
  { requestClient }: SettingsDeps,
  { operation, mobile }: { operation: SecurityOperationTypes; mobile?: string },
) {
  return withoutValue(
    await requestClient.request('SettingsSendDynamicCode', {
      operateType: operation,
      ...(operation === SecurityOperationTypes.BindMobile && { mobile }),
    }),
  );
}

export async function validateCheckCode(
  { requestClient }: SettingsDeps,
  { operationType, checkCode }: ForOperation & { checkCode: string },
) {
  return withoutValue(
    await requestClient.request('SettingsValidateDynamicCode', {
      operateType: operationType,
      code: checkCode,
    }),
  );
}

/** Whether the service wants a code from the security mobile before it accepts an operation. */
export async function checkValidateIdentifyByMobileRequired(
  { requestClient }: SettingsDeps,
  { operationType }: ForOperation,
) {
  const response = await requestClient.request('SettingsCheckMobileValidationRequired', {
    operateType: operationType,
  });
  return response.applyOnOk(({ required }) => ({ required: required !== false }));
}

/** Starts a multi-factor check on the service's own page. */
export async function sensitiveOperation(
  { requestClient }: SettingsDeps,
  { action }: { action: SensitiveAction },
) {
  const response = await requestClient.request('SettingsSensitiveOperation', { action });
  return response.applyOnOk(({ entranceURL, authKey }) => ({ entranceURL, authKey }));
}

/** Completes a multi-factor check with the token that the service's page issued. */
export async function saveSecurityCheckResult(
  { requestClient }: SettingsDeps,
  proof: { authKey: string; temporaryAccessToken: string },
) {
  return withoutValue(await requestClient.request('SettingsSaveSecurityCheckResult', proof));
}

export async function validateLoginPassword(
  { requestClient }: SettingsDeps,
  { password }: { password: string },
) {
  return withoutValue(await requestClient.request('SettingsValidateLoginPassword', { password }));
}
