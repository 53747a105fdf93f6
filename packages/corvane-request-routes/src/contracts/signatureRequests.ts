import type { NumericBoolean } from 'corvane-interface';
import type { MailPerson } from '../records/mailRecords.ts';

/** Otherwise, the latest known response is served in place of a slow one. */
type Currentness = { isCurrent?: true };

/** Signatures and sender identities. */
export interface SignatureRequests {
  SettingGeneralGetSignatureExtList(parameters: Currentness): {
    dataList?: SignatureRecord[];
    /** The list is from before, as the service can't be reached or hasn't responded since the start. */
    isKept?: boolean;
  };
  SettingGeneralGetSignatureExt(parameters: { signatureId: string } & Currentness): {
    data: { html: boolean; content: string };
    isKept?: boolean;
  };
  SettingGeneralSaveSignatureExt(parameters: {
    /** The signature as JSON. */
    signature: string;
    /** A JSON array of the slots in which it is the default. */
    defaultTypesChecked: string;
  }): { signature: { id: string; subject: string } };
  SettingGeneralRemoveSignature(parameters: { signatureId: string }): unknown;
  SettingGeneralSetSignatureStatusExt(parameters: {
    defaultType: SignatureSlotName;
    signatureId: string;
    sourceType: string;
    isDefault: NumericBoolean;
  }): unknown;

  GetBusinessSignatureList(parameters: Record<string, never>): {
    signatures?: BusinessSignatureRecord[];
    /** The user's values for the templates' variables. */
    info?: Readonly<Record<string, string>>;
    businessSignatureOnly?: boolean;
    isKept?: boolean;
  };
  SaveBusinessSignatureInfo(parameters: {
    /** The changed values as a JSON object. */
    info: string;
  }): unknown;

  SettingGeneralGetSenders(parameters: Record<string, never>): Partial<SenderIdentities>;
}

export type SignatureSlotName = 'TagsignatureIdForNew' | 'TagsignatureIdForResponse';

export interface SignatureRecord {
  id: string;
  sourceType: string;
  subject: string;
  content?: string;
  disclaimerStatus?: NumericBoolean;
  /** Plain text. */
  disclaimer?: string;
  defaultTypeSet?: Partial<Record<SignatureSlotName, boolean>>;
}

export interface BusinessSignatureRecord {
  id: string;
  subject: string;
  /** HTML with Mustache variables. */
  template: string;
  isNewDefault: boolean;
  isResponseDefault: boolean;
}

/** The addresses that the user may send from, by kind. */
export type SenderIdentities = Record<
  'alias' | 'pop' | 'mailBehalf' | 'calendarBehalf',
  MailPerson[]
>;
