/**
 * Names the fixed values that the host code compares, logs and throws. `as const` keeps the
 * literal strings, so `Platform` and `PallwickErrorCode` follow from the objects.
 */
export const ENV_ENUM = {
  PC: 'pc',
  ANDROID: 'android',
  IOS: 'ios',
  NOT_IN_PALLWICK: 'notInPallwick',
  HARMONY: 'harmony',
} as const;
export type Platform = (typeof ENV_ENUM)[keyof typeof ENV_ENUM];

export const ENV_ENUM_SUB = {
  WINDOWS: 'windows',
  MAC: 'mac',
  LINUX: 'linux',
  PHONE: 'phone',
  TABLET: 'tablet',
} as const;

/** What kind of page the host shows. */
export const APP_TYPE = { WEB: 'web', MINI_PROGRAM: 'miniProgram' } as const;

/**
 * The logger in pallSdk.ts uses a level as the name of the `console` method to call.
 */
export const LogLevel = { DEBUG: 'debug', INFO: 'info', WARN: 'warn', ERROR: 'error' } as const;

export const ERROR_CODE = {
  NOT_IN_PALLWICK: 'notInPallwick',
  NOT_REGISTERED: 'notRegistered',
  NOT_SUPPORTED: 'notSupported',
} as const;
export type PallwickErrorCode = (typeof ERROR_CODE)[keyof typeof ERROR_CODE];
