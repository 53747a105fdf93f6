import {
  DownloadIcon,
  ForwardIcon,
  focusRingCss,
  IconButton,
  resetNativeButtonCss,
  textEllipsisCss,
  VisibilityOutlinedIcon,
} from 'corvane-component';
import type { FoundAttachment } from 'corvane-request-routes';
import { convertFileSizeToDisplayString } from 'corvane-utils';
import { styled } from 'styled-components';
import { DateTimeDisplay } from '#web/components/index.ts';
import { highlightText } from '#web/components/text/highlightText.tsx';
import { useTimeZone } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getExpiryText } from '../attachments/foundAttachment.ts';
import type { FoundAttachmentActions } from '../attachments/useFoundAttachmentActions.ts';
import { FileIcon } from '../mailViews.ts';

export const attachmentRowHeight = 76;

const Row = styled.div`
  position: relative;
  box-sizing: border-box;
  height: ${attachmentRowHeight}px;
  padding: 1px 6px;

  mark {
    border-radius: 2px;
    background: ${({ theme }) => theme.colorWarning2};
    color: ${({ theme }) => theme.colorTextPrimary};
  }
`;

const Main = styled.button.attrs({ type: 'button' })`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: grid;
  grid-template-columns: auto minmax(0, 1fr) auto;
  align-content: center;
  align-items: center;
  column-gap: 10px;
  width: 100%;
  height: 100%;
  padding: 0 10px;
  border-radius: ${({ theme }) => theme.radiusPrimary};
  outline-offset: -2px;
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: ${({ theme }) => theme.fontSizeS};
  line-height: 20px;
  text-align: start;

  ${Row}:hover > & {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  &&[aria-current='true'] {
    background: ${({ theme }) => theme.colorPrimary3};
  }

  > img {
    grid-row: span 3;
  }

  > strong {
    ${textEllipsisCss}
    color: ${({ theme }) => theme.colorTextPrimary};
    font-size: ${({ theme }) => theme.fontSizeM};
    font-weight: 400;
  }

  > .line {
    ${textEllipsisCss}
    grid-column: 2 / -1;
  }
`;

const Toolbar = styled.div`
  position: absolute;
  inset: 6px 12px auto auto;
  display: none;
  padding: 2px;
  border-radius: ${({ theme }) => theme.radiusPrimary};
  background: ${({ theme }) => theme.colorBackgroundElevated};
  box-shadow: ${({ theme }) => theme.boxShadowS};

  ${Row}:is(:hover, :has(:focus-visible)) > & {
    display: flex;
  }
`;

export function AttachmentRow({
  item,
  keywords,
  isOpen,
  actions,
  onOpen,
}: {
  item: FoundAttachment;
  keywords: readonly string[];
  isOpen: boolean;
  actions: FoundAttachmentActions;
  onOpen: () => void;
}) {
  const { t } = useTranslation();
  const { timeZone: timeZoneId, utcOffsetMinutes } = useTimeZone();
  const { subject, from, sentDateTime = '' } = item.message ?? {};
  const timestamp = Date.parse(sentDateTime);
  const details = [from?.name || from?.email, convertFileSizeToDisplayString(item.size)];
  const { download, forward } = actions.getSharing(item);
  const sharing = [
    [download, t('misctext.download'), DownloadIcon],
    [forward, t('misctext.forward'), ForwardIcon],
  ] as const;

  return (
    <Row>
      <Main aria-current={isOpen} onClick={onOpen} onDoubleClick={() => actions.preview(item)}>
        <FileIcon fileName={item.fileName} />
        <strong title={item.fileName}>{highlightText(item.fileName, keywords)}</strong>
        <span>
          {timestamp > 0 && (
            <DateTimeDisplay
              timestamp={timestamp}
              timeZoneId={timeZoneId}
              utcOffsetMinutes={utcOffsetMinutes}
            />
          )}
        </span>
        <span className="line" title={subject}>
          {highlightText(subject || t('misctext.subject.none'), keywords)}
        </span>
        <span className="line">{details.filter(Boolean).join(' · ') + getExpiryText(item, t)}</span>
      </Main>
      <Toolbar>
        <IconButton
          size={24}
          title={t(
            actions.attachmentPreview === 'denied'
              ? 'iam.operation.denied.tooltip'
              : 'misctext.preview',
          )}
          disabled={actions.attachmentPreview !== 'allowed'}
          icon={<VisibilityOutlinedIcon size={16} />}
          onClick={() => actions.preview(item)}
        />
        {sharing.map(
          ([run, title, Icon]) =>
            run && (
              <IconButton
                key={title}
                size={24}
                title={actions.deniedTooltip ?? title}
                icon={<Icon size={16} />}
                disabled={!actions.canShare}
                onClick={run}
              />
            ),
        )}
      </Toolbar>
    </Row>
  );
}
