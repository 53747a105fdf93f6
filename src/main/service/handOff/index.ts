export { createMailToUriHandler } from './mailToUriHandler.ts';
export { createOpenFileHandler, type OpenFileHandler } from './openFileHandler.ts';
export {
  type PreviewEmlDisplayConfig,
  readDisplaySettings,
  resolvePreviewEmlDisplayConfig,
} from './previewEmlDisplayConfig.ts';
export { parseKnownParamsFromArgv } from './readCommandLine.ts';
export { type AppStatusReady, createWaitForAppStatusReady } from './waitForAppStatusReady.ts';
