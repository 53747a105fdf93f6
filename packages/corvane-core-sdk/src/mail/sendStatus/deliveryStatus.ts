import { type EitherResult, ok } from 'corvane-err-utils';
import type { DeliveryStatusEntry } from 'corvane-request-routes';
import { type ListPage, SimpleListReactiveModel } from 'corvane-utils';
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
): Promise<EitherResult<ListPage<DeliveryStatusEntry>>> {
  const { mailId, stableMimeId, withinMailGroup: mailGroupEmail } = params;
  const result = await deps.requestClient.request('MailGetEnvMailSendStatus', {
    mailId,
    stableMimeId,
    mailGroupEmail,
    cursor,
    size: pageSize,
  });
  return result.applyOnOk(({ entries, hasMore, nextCursor }) => ({
    data: entries,
    loadMore:
      hasMore && nextCursor && nextCursor !== cursor
        ? () => loadPage(deps, params, nextCursor)
        : undefined,
  }));
}

/** What became of a sent mail, recipient by recipient. */
export function getMailSendStatusRM(
  deps: SdkDeps,
  params: MailSendStatusParams,
): SimpleListReactiveModel<DeliveryStatusEntry> {
  const model = new SimpleListReactiveModel({ getList: () => loadPage(deps, params) });
  void model.loadData();
  return model;
}

/** `id` is the mail's stable MIME id. */
export async function getMailSendStatus(
  deps: SdkDeps,
  { id: stableMimeId }: { id: string },
): Promise<EitherResult<MailSendStatusSummary>> {
  const mail = await deps.requestClient.request('MailGetMailIdByStableMimeId', { stableMimeId });
  if (mail.isErr()) return mail;

  const entries: DeliveryStatusEntry[] = [];
  let loadNext: ListPage<DeliveryStatusEntry>['loadMore'] = () =>
    loadPage(deps, { mailId: mail.value.mailId, stableMimeId });
  while (loadNext) {
    const page: EitherResult<ListPage<DeliveryStatusEntry>> = await loadNext();
    if (page.isErr()) return page;
    entries.push(...page.value.data);
    loadNext = page.value.loadMore;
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
