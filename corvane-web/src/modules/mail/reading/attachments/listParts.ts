/*
 * Styled parts that give the attachment lists the same summary line, label and card grid.
 */
import { AttachmentCardListContainer } from 'corvane-component';
import { styled } from 'styled-components';

export const Block = styled.div`
  margin-top: 24px;
  padding-top: 12px;
  border-top: 1px solid ${({ theme }) => theme.colorLineLight};
  scroll-margin-bottom: 16px;
`;

export const SummaryLine = styled.div`
  display: flex;
  flex-wrap: wrap;
  align-items: center;
  gap: 0 12px;
  margin-bottom: 8px;
  color: ${({ theme }) => theme.colorTextTertiary};
  font-size: 13px;
  line-height: 24px;
`;

export const ListLabel = styled.span`
  color: ${({ theme }) => theme.colorTextPrimary};
  font-weight: 500;
`;

/**
 * The inner `min` keeps a card from overflowing a narrow list: at a width of 180 pixels the
 * column's minimum is 180, not 220. The highlight is a shadow, so it takes no space and moves
 * nothing.
 */
export const Cards = styled(AttachmentCardListContainer)`
  grid-template-columns: repeat(auto-fill, minmax(min(220px, 100%), 1fr));
  gap: 8px;

  > * {
    border-radius: ${({ theme }) => theme.radiusPrimary};
    transition: box-shadow 300ms;
  }

  &[data-highlighted='true'] > * {
    box-shadow: 0 0 0 2px ${({ theme }) => theme.colorLinkPrimary};
  }
`;
