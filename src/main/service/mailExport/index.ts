export { createExecuteTask } from './createExecuteTask.ts';
export { createMailExportFragment } from './createMailExportFragment.ts';
export { removeUnfinishedOutput } from './output/outputPath.ts';
export { createStartWithSource } from './source/createStartWithSource.ts';
export { setupDesktopMailExportTasks } from './tasks/setupDesktopMailExportTasks.ts';
