export * from './accountDownload.ts';
export * from './followRedirects.ts';
export * from './fragments.ts';
export * from './previewCache.ts';
export * from './requestGzipDownloadStream.ts';
export * from './savers.ts';
export * from './showSaveDialog.ts';
export * from './writeStreamToFile.ts';
