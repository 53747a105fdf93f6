/*
 * Looks for a local device with a key of the user, checks how long that device's keys remain
 * valid, and only then logs in with the password. Each step that fails returns an error code of
 * its own, and the later steps don't run.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { type EngineHandle, ResultCode, type SecurityMiddleware } from './securityMiddleware.ts';

/** Unlocks the key that this device holds for a user. */
export async function loadSM9KeyFromLocal(
  middleware: Pick<SecurityMiddleware, 'GetDevicePrivateInfoEx' | 'LoginLocalDeviceMulti'>,
  {
    user,
    password,
    engineHandle,
    minimumValidityPeriod,
  }: {
    user: string;
    password: string;
    engineHandle: EngineHandle;
    /** In milliseconds. */
    minimumValidityPeriod: number;
  },
): Promise<EitherResult<undefined>> {
  const listed = middleware.GetDevicePrivateInfoEx(engineHandle);
  if (listed.resultCode !== ResultCode.GM_SUCCESS) {
    return err({
      code: GlobalErrCode.CRYPTO_GET_DEVICE_PRIVATEINFO_ERROR,
      reason: `GetDevicePrivateInfoEx failed, engineHandle ${engineHandle}`,
      sdkErrorCode: listed.resultCode,
    });
  }
  const userId = user.toLowerCase();
  // Ids match regardless of case, and the first device with a match is taken even if a later one
  // matches too.
  const device = listed.value.devicePrivateInfos.find(({ privateInfos }) =>
    privateInfos.some((info) => info.userId.toLowerCase() === userId),
  );
  if (!device) {
    return err({
      code: GlobalErrCode.CRYPTO_CANNOT_FIND_KEY_FROM_LOCAL,
      reason: `cannot find key from local, user: ${user}`,
    });
  }
  const now = Date.now();
  // `validEnd` is in seconds, hence the factor. With a minimum of 432,000,000 ms (5 days), a key
  // that ends in one day has 86,400,000 ms left and is refused. Every key on the device counts,
  // including those of other users.
  if (device.privateInfos.some((info) => info.validEnd * 1000 - now < minimumValidityPeriod)) {
    return err({
      code: GlobalErrCode.CRYPTO_LOCAL_KEY_HAS_EXPIRED,
      reason: `local key has expired, user: ${user}`,
    });
  }
  const { deviceID } = device;
  const login = await middleware.LoginLocalDeviceMulti(engineHandle, deviceID, user, password);
  if (login.resultCode === ResultCode.GM_SUCCESS) return ok();
  return err({
    code: GlobalErrCode.CRYPTO_LOGIN_LOCAL_DEVICE_ERROR,
    reason: `LoginLocalDeviceMulti failed, engineHandle: ${engineHandle}, deviceId: ${deviceID}, user: ${user}`,
    sdkErrorCode: login.resultCode,
  });
}
