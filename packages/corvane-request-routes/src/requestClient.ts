import type { EitherResult } from 'corvane-err-utils';
import type { ContractKey, RequestParameters, RequestResponse } from './requestContracts.ts';

/** Sends one account's requests to the mail service; the same interface in pages and main process. */
export interface RequestClient {
  /** Sends a request; it never rejects. */
  request<Key extends ContractKey>(
    key: Key,
    parameters: RequestParameters<Key>,
  ): Promise<EitherResult<RequestResponse<Key>>>;
  /** Present only on clients that encrypt mail end to end. */
  encryptMailAttachmentBeforeUpload?: EncryptAttachmentBeforeUpload;
}

export type EncryptAttachmentBeforeUpload = (
  file: File,
) => Promise<EitherResult<{ file: Blob; encryptKey: string }>>;
