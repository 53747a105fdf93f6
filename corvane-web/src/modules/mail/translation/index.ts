export {
  MailSubjectTranslationProvider,
  useMailSubjectTranslation,
} from './subjectTranslation.tsx';
export * from './TranslatableMailBody.tsx';
export * from './TranslationController.tsx';
export * from './useMailDetailTranslateController.ts';
