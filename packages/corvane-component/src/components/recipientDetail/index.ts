export {
  CopyableRecipientsList,
  type CopyableRecipientsListProps,
} from './CopyableRecipientsList.tsx';
export { getIntersectingNodes } from './getIntersectingNodes.ts';
export {
  MailRecipientDetail,
  type MailRecipientDetailProps,
} from './MailRecipientDetail.tsx';
export { RecipientSummaryLine, type RecipientSummaryLineProps } from './RecipientSummaryLine.tsx';
