export * from './getPrintMailConfig.ts';
export * from './loadMailForPrint.ts';
export * from './MailPrintContent.tsx';
export * from './waitForAllImagesReady.ts';
