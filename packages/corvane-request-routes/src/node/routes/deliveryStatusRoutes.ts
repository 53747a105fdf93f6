import { ok } from 'corvane-err-utils';
import { CorvaneMailSendStatus, RecipientTypeConst } from 'corvane-interface';
import { dayjs } from 'corvane-utils';
import type { DeliveryStatus } from '../../contracts/convertedBodies.ts';
import type { RecipientStatus } from '../../contracts/mailReadingBodies.ts';
import type { DeliveryAndReadStatus, DeliveryStatusEntry } from '../../contracts/mailRequests.ts';
import type { RouteFamily } from './RouteFamily.ts';

/** What became of a sent mail, recipient by recipient. */
export const createDeliveryStatusRoutes: RouteFamily = ({ call, callNewer, getRoutesConfig }) => ({
  async MailGetEnvMailSendStatus({ mailId, stableMimeId, mailGroupEmail, cursor, size }) {
    const { enableMailDeliveryStatusOpenApi } = await getRoutesConfig();
    if (enableMailDeliveryStatusOpenApi && stableMimeId) {
      const response = await callNewer(
        'MailGetEnvMailSendStatus',
        { cursor, size, groupEmail: mailGroupEmail },
        { ids: { stableMimeId } },
      );
      return response.applyOnOk(({ statuses, hasMore, nextCursor }) => {
        return { hasMore, nextCursor, entries: statuses.map(fromGateway) };
      });
    }

    const parameters = { mailId, startEmail: cursor, length: size, mailGroup: mailGroupEmail };
    const response = await call('MailGetEnvMailSendStatus', parameters);
    if (response.isErr()) return response;
    const [page] = Object.values(response.value.dataMap ?? {});
    if (!page) return ok({ hasMore: false, entries: [] });
    const { eof, nextMailId, sendStatusList } = page;
    return ok({
      hasMore: sendStatusList.length >= size && !eof,
      nextCursor: nextMailId ?? sendStatusList.at(-1)?.recipient.email,
      entries: sendStatusList.map(fromWebmail),
    });
  },
});

function fromGateway(item: DeliveryStatus): DeliveryStatusEntry {
  const { deliveryStatus, readStatus, email, customName, emailType, updatedTime } = item;
  return {
    deliveryStatus,
    readStatus,
    recipient: { email, displayName: customName, type: emailType },
    actionTimestamp: updatedTime === undefined ? undefined : dayjs(updatedTime).valueOf(),
  };
}

function fromWebmail(item: RecipientStatus): DeliveryStatusEntry {
  const { displayEmail: email, displayName, type } = item.recipient;
  return {
    ...corvaneSendStatusToDeliveryAndReadStatusMap.get(item.status),
    recipient: {
      email,
      displayName,
      type: type === RecipientTypeConst.MailGroup ? 'group' : 'user',
    },
    actionDisplayTime: item.clientExtraInfo?.encDisplayTime,
  };
}

const unread = (deliveryStatus: DeliveryAndReadStatus['deliveryStatus']) =>
  ({ deliveryStatus, readStatus: 'READ_UNKNOWN' }) as const;

/** The web-mail server's status numbers in the words of the API gateway. */
const corvaneSendStatusToDeliveryAndReadStatusMap: ReadonlyMap<number, DeliveryAndReadStatus> =
  new Map<number, DeliveryAndReadStatus>([
    [CorvaneMailSendStatus.Posting, unread('POSTING')],
    [CorvaneMailSendStatus.InQuarantine, unread('QUARANTINED')],
    [CorvaneMailSendStatus.Rejected, unread('BOUNCED')],
    [CorvaneMailSendStatus.DeliveriedOutside, unread('DELIVERIED')],
    [CorvaneMailSendStatus.WaitApproval, unread('APPROVAL_WAITING')],
    [CorvaneMailSendStatus.MailGroupRejected, unread('APPROVAL_REJECTED')],
    [CorvaneMailSendStatus.MailGroupSplitted, unread('DELIVERIED')],
    [CorvaneMailSendStatus.DeliveriedInside, unread('DELIVERIED')],
    [CorvaneMailSendStatus.HasRead, { deliveryStatus: 'DELIVERIED', readStatus: 'READ' }],
    [CorvaneMailSendStatus.HasNotRead, { deliveryStatus: 'DELIVERIED', readStatus: 'UNREAD' }],
    [CorvaneMailSendStatus.Unknown, unread('DELIVERY_UNKNOWN')],
    [CorvaneMailSendStatus.None, unread('DELIVERY_UNKNOWN')],
  ]);
