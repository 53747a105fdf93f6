/*
 * Draws a placeholder row with plain shapes for the avatar, name, subject and summary. It goes
 * through the same MailListRowLayout as a real row, so the shapes take the places of the real
 * parts in the given modes.
 */
import { memo } from 'react';
import { styled } from 'styled-components';
import { skeletonCss } from '#web/components/index.ts';
import { getAvatarSize, MailListRowLayout } from './MailListRowLayout.tsx';
import { RowElement } from './RowElement.tsx';
import { getRowGeometry, type RowAppearance } from './rowGeometry.ts';

/**
 * Bar and margins add up to one line of text: at a line height of 20px, 5 + 10 + 5.
 */
const Shape = styled.span`
  ${skeletonCss}
  height: 10px;
  margin-block: calc(0.5lh - 5px);
`;

export const MailItemSkeleton = memo(function MailItemSkeleton({
  layoutMode = 'MultiLine',
  densityMode = 'Standard',
  useNewLayout = true,
  hideSummary = false,
  hideAvatar = false,
}: Partial<RowAppearance>) {
  const modes = { layoutMode, densityMode, useNewLayout };
  const geometry = getRowGeometry({ ...modes, hideSummary, hideAvatar });
  // MailListRowLayout sizes the avatar's box with the same function, so the circle fills it
  // exactly.
  const size = getAvatarSize(modes, geometry);
  return (
    <RowElement role="cell" aria-hidden>
      <MailListRowLayout
        {...modes}
        geometry={geometry}
        mailAvatarNode={
          !hideAvatar && <Shape style={{ width: size, height: size, borderRadius: '50%' }} />
        }
        mailDisplayNameNode={<Shape style={{ width: 100 }} />}
        mailSubjectNode={<Shape style={{ width: 200 }} />}
        mailSummaryNode={!hideSummary && <Shape style={{ width: '90%' }} />}
      />
    </RowElement>
  );
});
