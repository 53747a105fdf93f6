/*
 * Produces the short-lived password with which an account proves itself to the key server. The
 * device's secret comes from the account's storage or, if none is there, from the service, and is
 * then combined with the current time. Failures travel as results, and getOLYMPassword wraps those
 * of both steps in a code of their own with the original error as cause.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { ApiGatewayHttpClient } from 'corvane-httpclient';
import { keyPassword, totp } from 'corvane-olym-crypto-sdk';
import { z } from 'zod';

/** The account's protected storage, as far as one-time passwords need it. */
export interface SecretStorage {
  /**
   * Called detached from its object, as is the setter below, so an implementation must not rely on
   * `this`.
   */
  getValueFromStorage(key: string): Promise<EitherResult<string | undefined>>;
  setValueToStroage(key: string, value: string): Promise<EitherResult<undefined>>;
}

export interface KeyPasswordSource extends SecretStorage {
  apiGatewayHttpClient: Pick<ApiGatewayHttpClient, 'post'>;
  deviceId: string;
  deviceName: string;
}

const otpSecretResponse = z.object({ secretKey: z.string().min(1) });

/** The secret of this device's one-time passwords. The service is queried for it once. */
export async function getOTPSecretKey({
  apiGatewayHttpClient,
  requestData,
  getValueFromStorage,
  setValueToStroage,
}: SecretStorage & {
  apiGatewayHttpClient: Pick<ApiGatewayHttpClient, 'post'>;
  requestData: { deviceId: string; deviceName: string; deviceType: 'pc' };
}): Promise<EitherResult<string>> {
  // The device id is part of the key, so another device id never picks up this one's secret.
  const storageKey = `OLYMOTPSecretKey:${requestData.deviceId}`;
  const stored = await getValueFromStorage(storageKey);
  // A failed read and an empty value both fall through to the service.
  if (stored.isOk() && stored.value) return ok(stored.value);

  const response = await apiGatewayHttpClient.post('/v2/users/me/otpSecret', requestData);
  if (response.isErr()) return response;
  const body = otpSecretResponse.safeParse(response.value);
  if (!body.success) {
    return err({
      code: GlobalErrCode.CRYPTO_INIT_GET_OTP_SECRET_ERROR,
      reason: 'the response has no secretKey',
    });
  }
  const { secretKey } = body.data;
  // The outcome of the write is not looked at: if it fails, the secret still serves this call and
  // the next one asks the service again.
  await setValueToStroage(storageKey, secretKey);
  return ok(secretKey);
}

/** The one-time password that fetches the account's key now. */
export async function getOLYMPassword({
  deviceId,
  deviceName,
  ...source
}: KeyPasswordSource): Promise<EitherResult<string>> {
  const requestData = { deviceId, deviceName, deviceType: 'pc' } as const;
  const secret = await getOTPSecretKey({ ...source, requestData });
  if (secret.isErr()) {
    return err({
      code: GlobalErrCode.CRYPTO_INIT_GET_OTP_SECRET_ERROR,
      reason: 'get otp secret error',
      cause: secret.value,
    });
  }
  const password = totp(secret.value, keyPassword.timeStep, keyPassword.digit);
  if (password.isOk()) return password;
  return err({
    code: GlobalErrCode.CRYPTO_INIT_GENERATE_TOTP_ERROR,
    reason: 'generate totp error',
    cause: password.value,
  });
}
