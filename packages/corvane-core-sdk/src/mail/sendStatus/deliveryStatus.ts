import { type EitherResult, ok } from 'corvane-err-utils';
import type { DeliveryStatusEntry } from 'corvane-request-routes';
import { PagedListReactiveModel } from '../../base/PagedListReactiveModel.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';

export interface MailSendStatusParams {
  mailId: string;
  stableMimeId?: string;
  /** Lists the members of this mail group instead of the mail's recipients. */
  withinMailGroup?: string;
}

export interface MailSendStatusSummary {
  status: 'sending' | 'success' | 'partial' | 'failed';
  /** Numbers of recipients. */
  total: number;
  read: number;
  failed: number;
  entries: DeliveryStatusEntry[];
}

const pageSize = 100;

async function loadPage(
  deps: SdkDeps,
  params: MailSendStatusParams,
  cursor?: string,
): Promise<
  EitherResult<{ entries: DeliveryStatusEntry[]; hasMore: boolean; nextCursor?: string }>
> {
  const { mailId, stableMimeId, withinMailGroup: mailGroupEmail } = params;
  const result = await deps.requestClient.request('MailGetEnvMailSendStatus', {
    mailId,
    stableMimeId,
    mailGroupEmail,
    cursor,
    size: pageSize,
  });
  return result.applyOnOk(({ entries, hasMore, nextCursor }) => ({
    entries,
    hasMore: Boolean(hasMore && nextCursor && nextCursor !== cursor),
    nextCursor,
  }));
}

/** What became of a sent mail, recipient by recipient. */
export function getMailSendStatusRM(deps: SdkDeps, params: MailSendStatusParams) {
  return new PagedListReactiveModel<DeliveryStatusEntry>({
    fetchPage: ({ cursor }) => loadPage(deps, params, cursor),
  });
}

/** `id` is the mail's stable MIME id. */
export async function getMailSendStatus(
  deps: SdkDeps,
  { id: stableMimeId }: { id: string },
): Promise<EitherResult<MailSendStatusSummary>> {
  const mail = await deps.requestClient.request('MailGetMailIdByStableMimeId', { stableMimeId });
  if (mail.isErr()) return mail;

  const entries: DeliveryStatusEntry[] = [];
  let position: { hasMore: boolean; nextCursor?: string } = { hasMore: true };
  while (position.hasMore) {
    const params = { mailId: mail.value.mailId, stableMimeId };
    const page = await loadPage(deps, params, position.nextCursor);
    if (page.isErr()) return page;
    entries.push(...page.value.entries);
    position = page.value;
  }
  return ok(summarise(entries));
}

function summarise(entries: DeliveryStatusEntry[]): MailSendStatusSummary {
  const count = (...statuses: DeliveryStatusEntry['deliveryStatus'][]) =>
    entries.filter(({ deliveryStatus }) => statuses.includes(deliveryStatus)).length;
  const total = entries.length;
  const failed = count('BOUNCED', 'APPROVAL_REJECTED');
  const read = entries.filter(({ readStatus }) => readStatus === 'READ').length;
  const isUnderWay = total === 0 || count('POSTING', 'APPROVAL_WAITING', 'QUARANTINED') > 0;
  const outcome = failed === 0 ? 'success' : failed === total ? 'failed' : 'partial';
  return { status: isUnderWay ? 'sending' : outcome, total, read, failed, entries };
}
