export type { DescribedMail } from './ShortcutSendConfirmModal.tsx';
export * from './useShortcutSendConfirm.tsx';
