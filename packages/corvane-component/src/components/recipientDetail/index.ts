export {
  CopyableRecipientsList,
  type CopyableRecipientsListProps,
} from './CopyableRecipientsList.tsx';
export { getIntersectingNodes } from './getIntersectingNodes.ts';
export {
  type DetailRecipient,
  MailRecipientDetail,
  type MailRecipientDetailProps,
} from './MailRecipientDetail.tsx';
export {
  RecipientSummaryLine,
  type RecipientSummaryLineProps,
  type SummaryRecipient,
} from './RecipientSummaryLine.tsx';
