import type { MailDetail } from 'corvane-core-sdk';
import { hideBigAttachmentBlocksForDisplay } from 'corvane-utils/dom';
import { useCallback, useMemo } from 'react';
import { styled } from 'styled-components';
import { useAccessPolicyPermissions, useFeatureSet } from '#web/hooks/index.ts';
import type { DecodeMailByPassword } from '../../body/bodyProps.ts';
import { useBodyImageDownloadControl, useHyperLinkThreatPolicy } from '../../body/index.ts';
import {
  TranslatableMailBody,
  type useMailDetailTranslateController,
} from '../../translation/index.ts';
import { getDecryptionFailure, isOperationForbidden, isSpam } from '../mailFacts.ts';
import { MailDecryptionFailedNotice } from '../security/MailDecryptionFailedNotice.tsx';
import { useKeywordHighlight } from '../useKeywordHighlight.ts';
import { BodyLoading } from './BeforeMailBody.tsx';
import { BodyWatermark } from './BodyWatermark.tsx';
import { useExtensionContentWatermark } from './useExtensionContentWatermark.ts';
import { type BodyReadiness, useOriginalBodyReady } from './useOriginalBodyReady.ts';

const Area = styled.div`
  position: relative;
  isolation: isolate;
  /* In dark mode, the body blends with what is painted here. */
  background: ${({ theme }) => theme.colorBackgroundContainer};

  @media print {
    &[data-printable='false'] {
      display: none;
    }
  }
`;

/** The body after extensions and the attachment list have had their say; undefined until then. */
export function useShownBody(mail: MailDetail, source: { body: string; isHtml: boolean }) {
  const { transformMailBody } = useFeatureSet();
  const { body, isReady } = useExtensionContentWatermark({
    body: source.body,
    mailId: mail.mailId,
    transformMailBody: source.isHtml ? transformMailBody : undefined,
  });
  const { bigAttachList } = mail;
  return useMemo(() => {
    if (!isReady || body === undefined) return undefined;
    const attachmentUrls = bigAttachList?.flatMap(({ downloadUrl }) => downloadUrl ?? []) ?? [];
    return source.isHtml ? hideBigAttachmentBlocksForDisplay({ body, attachmentUrls }) : body;
  }, [body, isReady, bigAttachList, source.isHtml]);
}

interface CardBodyProps {
  mail: MailDetail;
  body: string | undefined;
  isHtml: boolean;
  translation: ReturnType<typeof useMailDetailTranslateController>;
  highlightKeywords?: readonly string[];
  defaultCollapsedQuote?: boolean;
  decodeMailByPassword: DecodeMailByPassword;
  reload: () => void;
  onBodyReadinessChange: (readiness: BodyReadiness) => void;
}

export function CardBody(props: CardBodyProps) {
  const { mail, body, isHtml, translation, reload, onBodyReadinessChange } = props;
  const policy = useAccessPolicyPermissions();
  const hyperLinkThreatPolicy = useHyperLinkThreatPolicy(mail.mailId);
  const imageDownload = useBodyImageDownloadControl();
  const setHighlighted = useKeywordHighlight(props.highlightKeywords);
  const decryptionFailure = getDecryptionFailure(mail);
  const isForbidden = isOperationForbidden(mail);

  const reportReady = useOriginalBodyReady(
    onBodyReadinessChange,
    mail.body || undefined,
    decryptionFailure !== undefined,
    body !== undefined,
    body,
  );
  const onRendered = useCallback(
    (root: HTMLElement) => {
      setHighlighted?.(root);
      reportReady();
    },
    [setHighlighted, reportReady],
  );
  const { displayName: name, displayEmail: email } = mail.from;
  const from = useMemo(() => ({ name, email }), [name, email]);

  if (decryptionFailure !== undefined) {
    return <MailDecryptionFailedNotice decryptedStatus={decryptionFailure} onRetry={reload} />;
  }
  if (body === undefined) return <BodyLoading />;
  return (
    <Area data-mail-body data-printable={policy.mailPrint === 'allowed' && !isForbidden}>
      <TranslatableMailBody
        controller={translation}
        body={body}
        isHtml={isHtml}
        from={from}
        showMentionedPeopleDetail
        defaultCollapsedQuote={props.defaultCollapsedQuote}
        disableBodySelection={isForbidden || policy.mailAndAttachmentDownloadAndShare === 'denied'}
        blockRemoteContent={isSpam(mail)}
        bodyImageDownloadControl={isForbidden ? undefined : imageDownload}
        decodeMailByPassword={props.decodeMailByPassword}
        hyperLinkThreatPolicy={hyperLinkThreatPolicy}
        onRendered={onRendered}
      />
      <BodyWatermark />
    </Area>
  );
}
