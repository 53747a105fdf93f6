export * from './pstMailExportWriter.ts';
export * from './resolveExportFolders.ts';
export * from './runMailExportTask.ts';
export * from './service/createExportMailsInFolderService.ts';
export * from './service/jobStore.ts';
