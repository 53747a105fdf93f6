import type { BasicError } from 'corvane-err-utils';
import { SearchKeywordFieldValue } from 'corvane-interface';
import type { EncodedListQuery, RequestParameters } from 'corvane-request-routes';
import { ReactiveModel } from 'corvane-utils';
import { z } from 'zod/mini';
import { checkResponse } from '../../base/checkResponse.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import type { AttachmentEntry, MailListItem } from '../records.ts';

type Deps = Pick<SdkDeps, 'requestClient'>;
type Request = RequestParameters<'MailQueryAttachmentList'>;

export interface AttachListValue {
  attachList?: AttachmentEntry[];
  /** The mails that carry the attachments. */
  mailList: MailListItem[];
  isLoading: boolean;
  error?: BasicError;
}

const defaultPageSize = 20;
const optionalArray = z.optional(z.array(z.unknown()));
const responseSchema = z.object({ attachList: optionalArray, mailList: optionalArray });

/** The attachment suggestions of the search box: one request, never refreshed. */
export class AttachListReactiveModel extends ReactiveModel<AttachListValue> {
  constructor(deps: Deps, request: Request) {
    super({ initValue: { attachList: [], mailList: [], isLoading: true } });
    void this.load(deps, request);
  }

  override deactivate(): void {
    // It subscribes to nothing.
  }

  private async load({ requestClient }: Deps, request: Request): Promise<void> {
    const response = await requestClient.request('MailQueryAttachmentList', request);
    const result = checkResponse('MailQueryAttachmentList', response, responseSchema);
    if (result.isErr()) {
      this.setValue({ ...this.value, isLoading: false, error: result.value });
      return;
    }
    const { attachList, mailList = [] } = result.value;
    this.setValue({
      attachList: attachList?.filter((file) => file?.fileName),
      mailList,
      isLoading: false,
    });
  }
}

/** Always searches file names, whatever `keywordFields` the caller passes. */
export function queryMailAttachmentList(
  deps: Deps,
  { pageSize, ...query }: EncodedListQuery & { keywords?: string[]; pageSize?: number },
): AttachListReactiveModel {
  return new AttachListReactiveModel(deps, {
    query: JSON.stringify({ ...query, keywordFields: SearchKeywordFieldValue.Attachment }),
    maxLength: pageSize || defaultPageSize,
  });
}
