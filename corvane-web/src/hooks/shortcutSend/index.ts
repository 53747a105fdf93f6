export * from './useShortcutSendConfirm.tsx';
