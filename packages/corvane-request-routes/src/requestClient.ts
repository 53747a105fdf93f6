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

/** Creates an attachment's key. Sent with `send`, the attachment arrives encrypted. */
export type EncryptAttachmentBeforeUpload = () => Promise<
  EitherResult<{ encryptKey: string; send: SendUpload }>
>;

export interface UploadRequest {
  url: string;
  headers: Record<string, string>;
}

/** Posts a file. The status is 0 if the network fails or the signal is aborted. */
export type SendUpload = (
  upload: UploadRequest,
  file: Blob,
  options: { onProgress: (sentBytes: number) => void; signal: AbortSignal },
) => Promise<{ status: number; text: string }>;
