/*
 * Shows in a modal how one sent mail fared with its recipients. The hook keeps the chosen mail and
 * an open flag: `show` sets both, and the caller has to render `ctxHolder` for the modal to
 * appear. Inside, the lists first resolve the mail's stable MIME id, then build a send status
 * model from it and pass that to the content component. Viewing the details of a mail group swaps
 * in a second model limited to that group, and the link in the column header swaps back.
 */
import {
  CorVaneOverflowTooltipText,
  CorVaneTooltip,
  InformationThereLOutlinedIcon,
} from 'corvane-component';
import type { MailDetail } from 'corvane-core-sdk';
import type { DeliveryStatusEntry } from 'corvane-request-routes';
import { useCallback, useState } from 'react';
import { CorVaneModal, ErrorResult, ListLoading } from '#web/components/index.ts';
import { useAsyncResult, useCoreSDK, useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { LinkButton } from '../../shared/LinkButton.ts';
import { useIsOutsideAddress } from '../outsideAddress.ts';
import { SecondaryText } from '../paneLayout.ts';
import { isMailTrackingOn } from '../recall/recallRules.ts';
import {
  InlineRow,
  MailSendStatusModalContent,
  type SendStatusModel,
} from './MailSendStatusModalContent.tsx';
import { MailGroupSendStatusContent, SendStatusInfo } from './SendStatusInfo.tsx';

/** Mounted per mail, so that a late group list can never show up under another mail. */
function SendStatusLists({ mail }: { mail: MailDetail }) {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const { mailId, clientExtraInfo } = mail;
  // Needs both the feature and the mail's own tracking setting; it decides about the hint beside
  // an unread status, not about what is loaded.
  const isTracked = useFeatureSet().showMailTracking && isMailTrackingOn(clientExtraInfo);
  const isOutsideAddress = useIsOutsideAddress();
  // Undefined while the whole mail's recipients are listed.
  const [group, setGroup] = useState<{ name: string; model: SendStatusModel }>();
  // The model is built inside the loader, so a render doesn't create a new one. A failed id lookup
  // ends up in the `isErr` branch below, where `reload` runs this again.
  const load = useCallback(
    async () =>
      (await mailSDK.getMailStableMimeId({ mailId })).applyOnOk((stableMimeId) => ({
        stableMimeId,
        model: mailSDK.getMailSendStatusRM({ mailId, stableMimeId }),
      })),
    [mailSDK, mailId],
  );
  const { result: loaded, reload } = useAsyncResult(load);

  if (!loaded) return <ListLoading rows={4} rowHeight={52} />;
  if (loaded.isErr()) {
    const { code, message, traceId } = loaded.value;
    return (
      <ErrorResult
        noImage
        errorCode={code}
        errorMessage={message}
        traceId={traceId}
        reload={reload}
      />
    );
  }
  const { stableMimeId, model } = loaded.value;

  function renderRecordStatus({ recipient, deliveryStatus, readStatus }: DeliveryStatusEntry) {
    const { email, displayName, type } = recipient;
    const status = { deliveryStatus, readStatus };
    // A group with another delivery status falls through to the plain status below, without a link
    // to its details. The constant's spelling has to match the value in the data.
    if (type === 'group' && deliveryStatus === 'DELIVERIED') {
      const viewDetail = () =>
        setGroup({
          name: displayName || email,
          model: mailSDK.getMailSendStatusRM({ mailId, stableMimeId, withinMailGroup: email }),
        });
      return (
        <MailGroupSendStatusContent {...status} mailGroupEmail={email} onViewDetail={viewDetail} />
      );
    }
    const hint = t('mail.tracking.status.untracked.tooltip');
    // The hint needs all three conditions: an unread entry, a tracked mail and an address outside
    // the organization. It can take the focus, so that the tooltip is also within reach of the
    // keyboard.
    return (
      <>
        <SendStatusInfo {...status} />
        {readStatus === 'UNREAD' && isTracked && isOutsideAddress(email) && (
          <CorVaneTooltip title={hint}>
            <SecondaryText role="img" tabIndex={0} aria-label={hint} style={{ display: 'flex' }}>
              <InformationThereLOutlinedIcon size={16} />
            </SecondaryText>
          </CorVaneTooltip>
        )}
      </>
    );
  }

  // The model of the whole mail stays in `loaded` while a group is shown, so going back needs no
  // new id lookup.
  return (
    <MailSendStatusModalContent
      sendStatusRM={group?.model ?? model}
      renderRecordStatus={renderRecordStatus}
      recipientColumnHeader={
        group && (
          <InlineRow>
            <LinkButton onClick={() => setGroup(undefined)}>
              {t('mailsession.status.detail.recipient')}
            </LinkButton>
            {'>'}
            <CorVaneOverflowTooltipText>{group.name}</CorVaneOverflowTooltipText>
          </InlineRow>
        )
      }
    />
  );
}

export function useMailSendStatusModal() {
  const { t } = useTranslation();
  const [shown, setShown] = useState<{ mail: MailDetail; isOpen: boolean }>();
  // Nothing is rendered before the first `show`. Closing clears the flag but keeps the mail, so
  // the modal still has its content while it closes.
  const ctxHolder = shown && (
    <CorVaneModal
      open={shown.isOpen}
      size={720}
      hideFooter
      titleOption={{ title: t('mail.poststatus.title'), closable: true }}
      contentOption={{ flexBasis: 360 }}
      onCancel={() => setShown({ ...shown, isOpen: false })}
    >
      <SendStatusLists key={shown.mail.mailId} mail={shown.mail} />
    </CorVaneModal>
  );
  return { ctxHolder, show: (mail: MailDetail) => setShown({ mail, isOpen: true }) };
}
