import type { SerializedResult } from 'corvane-err-utils';
import type { EnvironmentRelatedFile } from '../records/fileRecord.ts';

/** Access policies, certificates, quarantine and the safety of links. */
export interface SecurityRequests {
  ConditionalAccessCheckMyAccesses(parameters: Record<string, never>): {
    entries?: { key: string; decision: string }[];
  };
  GetQuarantineAccounts(parameters: Record<string, never>): {
    accounts: { email: string; authorized: boolean }[];
  };
  GetQuarantineBatchMailNumber(parameters: {
    emails: string[];
    enableUserSecureEmailGatewayQuarantineSearch?: boolean;
  }): SerializedResult<{ total?: number }>[];
  OpenUrlBehavior(parameters: LinkPlace & { action: string }): unknown;
  SettingGetSMIMEConfig(parameters: { email: string }): {
    activeIdentityId?: string;
    signatureEnabled: boolean;
    encryptEnabled: boolean;
  };
  SettingGetSMIMEIdentityDetail(parameters: { email: string; identityId: string }): {
    identity: SmimeIdentity;
  };
  SettingUploadSMIMEIdentityToStagingArea(parameters: { file: EnvironmentRelatedFile }): {
    tempId?: string;
  };
  ValidateUrl(parameters: LinkPlace): { verdict?: 'safe' | 'unsafe' };
}

/** One of the user's own certificates. */
type SmimeIdentity = { id: string; subject: string };

/** A link, and where the user found it. */
type LinkPlace = { url: string; email: string; itemType: string; itemId: string };
