import type { ValueOf } from '../utils/valueOf.ts';

/** What a verification code or an identity check is for. */
export const SecurityOperationTypes = {
  CloseClientPassword: 'closeThirdPartySecurityPasswd',
  AddClientPassword: 'spawnThirdPartySecurityPassword',
  ModifySensitiveOption: 'modifySensitiveOption',
  BindMobile: 'bindMobile',
  UpdateQuestions: 'updateQuestions',
  UnbindMobile: 'unBindMobile',
  UpdateMobile: 'updateMobile',
} as const;
export type SecurityOperationTypes = ValueOf<typeof SecurityOperationTypes>;

/** The operation on passwords of mail programs. */
export const ClientPasswordOperations = {
  CloseClientPassword: SecurityOperationTypes.CloseClientPassword,
} as const;
export type ClientPasswordOperations = ValueOf<typeof ClientPasswordOperations>;
