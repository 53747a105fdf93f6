/*
 * Shows a merge before it is sent: the recipients on the left, the mail of the chosen one on the
 * right. The index of the chosen row is the only state, and it starts at the first row. It picks
 * the address, marks the button and goes into the request for the mail, so the order of the
 * recipients has to be that of the sheet's rows.
 */
import { focusRingCss, resetNativeButtonCss, textEllipsisCss } from 'corvane-component';
import { useState } from 'react';
import { Virtuoso } from 'react-virtuoso';
import { styled } from 'styled-components';
import { CorVaneModal } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { MergeSheet } from '../sheet/mergeSheet.ts';
import { MergedMail } from './MergedMail.tsx';

/**
 * Shared by the button's CSS and the virtual list, which computes positions from it without
 * measuring. If the two differed, rows would overlap or leave gaps.
 */
const rowHeight = 48;

/**
 * The fixed height and the zero minimums let both cells shrink below their content, so that the
 * list and the mail scroll on their own.
 */
const Columns = styled.div`
  display: grid;
  grid-template: minmax(0, 1fr) / 240px minmax(0, 1fr);
  gap: 12px;
  height: min(520px, 100vh - 160px);
`;

const Mail = styled.section`
  padding-inline-start: 20px;
  overflow: hidden auto;
  border-inline-start: 1px solid ${({ theme }) => theme.colorBorderFourth};
`;

/**
 * The second child is the address only if a name precedes it. An address without a name is the
 * first child and keeps the primary colour.
 */
const Recipient = styled.button.attrs({ type: 'button' })`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: block;
  width: 100%;
  height: ${rowHeight}px;
  padding: 0 10px;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  outline-offset: -2px;
  color: ${({ theme }) => theme.colorTextPrimary};
  line-height: 18px;
  text-align: start;

  &:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  &[aria-current='true'] {
    background: ${({ theme }) => theme.colorPrimary3};
  }

  > * {
    ${textEllipsisCss}
    display: block;
  }

  > :nth-child(2) {
    color: ${({ theme }) => theme.colorTextSecondary};
    font-size: ${({ theme }) => theme.fontSizeS};
  }
`;

export function PreviewMailMergeModal({
  sheet: { recipients, recipientNames },
  onClose,
  ...draft
}: {
  sheet: MergeSheet;
  fileId: string;
  draftMailId: string;
  onClose: () => void;
}) {
  const { t } = useTranslation();
  // Also the key of the mail view, so choosing another row mounts a new one and no mail or open
  // preview of the previous row stays on screen.
  const [rowIndex, setRowIndex] = useState(0);
  return (
    <CorVaneModal
      open
      hideFooter
      size={960}
      titleOption={{ title: t('misctext.preview'), closable: true }}
      onCancel={onClose}
    >
      <Columns>
        <Virtuoso
          role="group"
          aria-label={t('mail.merge.sheet.rows')}
          style={{ contain: 'strict' }}
          data={recipients}
          fixedItemHeight={rowHeight}
          increaseViewportBy={rowHeight * 2}
          itemContent={(index, email) => (
            <Recipient aria-current={index === rowIndex} onClick={() => setRowIndex(index)}>
              {recipientNames[index] && <span>{recipientNames[index]}</span>} <span>{email}</span>
            </Recipient>
          )}
        />
        <Mail aria-label={t('mail.merge.preview.mail')}>
          <MergedMail
            key={rowIndex}
            {...draft}
            rowIndex={rowIndex}
            recipient={recipients[rowIndex] ?? ''}
          />
        </Mail>
      </Columns>
    </CorVaneModal>
  );
}
