import type { RequestClient } from 'corvane-request-routes';
import { ReactiveModel } from 'corvane-utils';
import * as z from 'zod/mini';
import { checkResponse } from '../base/checkResponse.ts';

/** Only "allowed" permits an operation; only "denied" is explained to the user. */
export type AccessDecision = 'allowed' | 'denied' | 'loading';

export interface AccessPolicy {
  mailPrint: AccessDecision;
  attachmentPreview: AccessDecision;
  mailAndAttachmentDownloadAndShare: AccessDecision;
  localAttachmentUpload: AccessDecision;
}

const retryDelayMs = 10_000;

const responseSchema = z.object({
  entries: z.optional(z.array(z.object({ key: z.string(), decision: z.string() }))),
});

function toPolicy(decide: (serviceKey: string) => AccessDecision): AccessPolicy {
  return {
    mailPrint: decide('DENY_MAIL_PRINT'),
    attachmentPreview: decide('DENY_ATTACHMENT_PREVIEW'),
    mailAndAttachmentDownloadAndShare: decide('DENY_MAIL_AND_ATTACHMENT_DOWNLOAD_AND_SHARE'),
    localAttachmentUpload: decide('DENY_LOCAL_ATTACHMENT_UPLOAD'),
  };
}

/** The organisation's conditional-access rules. A failed load grants nothing and is retried. */
export class AccessPolicyReactiveModel extends ReactiveModel<AccessPolicy> {
  private readonly requestClient: RequestClient;
  private retryTimer: ReturnType<typeof setTimeout> | undefined;
  private isDeactivated = false;

  constructor({ requestClient }: { requestClient: RequestClient }) {
    super({ initValue: toPolicy(() => 'loading') });
    this.requestClient = requestClient;
    void this.reload();
  }

  async reload(): Promise<void> {
    const result = checkResponse(
      'ConditionalAccessCheckMyAccesses',
      await this.requestClient.request('ConditionalAccessCheckMyAccesses', {}),
      responseSchema,
    );
    clearTimeout(this.retryTimer);
    if (result.isErr()) {
      if (!this.isDeactivated) this.retryTimer = setTimeout(() => this.reload(), retryDelayMs);
      return;
    }
    const { entries = [] } = result.value;
    const denied = new Set(
      entries.filter(({ decision }) => decision === 'DENY').map(({ key }) => key),
    );
    this.setValue(toPolicy((key) => (denied.has(key) ? 'denied' : 'allowed')));
  }

  override deactivate(): void {
    this.isDeactivated = true;
    clearTimeout(this.retryTimer);
  }
}
