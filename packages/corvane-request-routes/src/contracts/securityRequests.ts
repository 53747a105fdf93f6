import type { SerializedResult } from 'corvane-err-utils';
import type { EnvironmentRelatedFile } from '../records/fileRecord.ts';

/** Access policies, certificates, quarantine and the safety of links. */
export interface SecurityRequests {
  ConditionalAccessCheckMyAccesses(parameters: Record<string, never>): {
    entries?: { key: string; decision: string }[];
    /** Set while the service can't be reached: these are from before. */
    isKept?: boolean;
  };
  GetQuarantineAccounts(parameters: Record<string, never>): {
    accounts: { email: string; authorized: boolean }[];
  };
  GetQuarantineBatchMailNumber(parameters: {
    emails: string[];
    enableUserSecureEmailGatewayQuarantineSearch?: boolean;
  }): SerializedResult<{ total?: number }>[];
  OpenUrlBehavior(parameters: LinkPlace & { action: string }): unknown;
  SettingGetSMIMEConfig(parameters: { email: string }): SmimeConfig;
  SettingUpdateSMIMEConfig(parameters: { email: string; config: SmimeConfig }): unknown;
  SettingGetSMIMEIdentities(parameters: { email: string }): { identities?: SmimeIdentity[] };
  SettingSubmitSMIMEIdentity(parameters: {
    email: string;
    tempId: string;
    password: string;
  }): unknown;
  SettingRemoveSMIMEIdentity(parameters: { email: string; identityId: string }): unknown;
  SettingGetSMIMEIdentityDetail(parameters: { email: string; identityId: string }): {
    identity: SmimeIdentity;
  };
  SettingUploadSMIMEIdentityToStagingArea(parameters: { file: EnvironmentRelatedFile }): {
    tempId?: string;
  };
  ValidateUrl(parameters: LinkPlace): { verdict?: 'safe' | 'unsafe' };
}

/** One of the user's own certificates. */
export interface SmimeIdentity {
  id: string;
  subject: string;
  issuer: string;
  /** ISO 8601 strings. */
  notBefore: string;
  notAfter: string;
}

export interface SmimeConfig {
  activeIdentityId?: string;
  signatureEnabled: boolean;
  encryptEnabled: boolean;
}

/** A link, and where the user found it. */
type LinkPlace = { url: string; email: string; itemType: string; itemId: string };
