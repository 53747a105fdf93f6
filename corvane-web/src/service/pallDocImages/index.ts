export * from './replacePallDocImageSrcAfterPaste.ts';
