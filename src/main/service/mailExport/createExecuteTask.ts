/*
 * Turns the description of one export run into a call of exportPst and adjusts the result. The
 * inner execute resolves the output path, prepares the signal and fills in the options. The
 * returned function wraps it: successes and aborted runs pass through unchanged, other failures
 * are logged, and a full disk gets its own error code.
 */
import { setMaxListeners } from 'node:events';
import { type EitherResult, err, GlobalErrCode, isDiskFull } from 'corvane-err-utils';
import type { MailExportRequest } from '#common/bridge/mailExport.ts';
import { getLogger } from '../../monitor/logger.ts';
import type { ExportedPst, ExportPstOptions } from './exportPst.ts';
import { resolveMailExportOutputPath } from './output/outputPath.ts';
import { createMailExportApi } from './source/createMailExportApi.ts';
import type { MailExportSourceContext } from './source/createStartWithSource.ts';

const logger = getLogger('main.service.mailExport');

/** The dates of mail have years of four digits. */
const END_OF_MAIL_DATES = Date.UTC(10_000, 0);

export interface MailExportRun
  extends MailExportRequest,
    Pick<ExportPstOptions, 'signal' | 'onProgress' | 'waitForMailRetry'> {
  taskId: string;
  createdAt: number;
  mailExportSourceContext: MailExportSourceContext;
}

export type ExecuteTask = (run: MailExportRun) => Promise<EitherResult<ExportedPst>>;

export function createExecuteTask(progressDatabasePath: string): ExecuteTask {
  async function execute(run: MailExportRun) {
    const { mailExportSourceContext: context, signal } = run;
    const outputPath = resolveMailExportOutputPath(run);
    if (outputPath.isErr()) return outputPath;
    // Every request in flight listens for the abort.
    setMaxListeners(0, signal);
    // The PST writer and the media type table stay out of the application's start.
    const { exportPst } = await import('./exportPst.ts');
    // The spread comes first, so the fields after it win. With includesFutureMail, the
    // endTimeExclusive of the run is thus replaced by the end of mail dates.
    return exportPst({
      ...run,
      outputPath: outputPath.value,
      progressDatabasePath,
      storeDisplayName: run.taskName.trim(),
      rootFolderName: run.email,
      mailExportApi: createMailExportApi(context, signal),
      getMailAttachmentContentStream: context.getMailAttachmentContentStream,
      scope: run.source,
      endTimeExclusive: run.includesFutureMail ? END_OF_MAIL_DATES : run.endTimeExclusive,
    });
  }

  return async (run) => {
    const result = await execute(run);
    // A failure after an abort follows from the abort, so it is neither logged as an error nor
    // given another code.
    if (result.isOk() || run.signal.aborted) return result;
    const { taskId, source } = run;
    const { code, reason } = result.value;
    logger.error('PST export failed', { taskId, source, error: `${code}: ${reason}` });
    if (!isDiskFull(result.value)) return result;
    // Only the code changes. The reason and the other fields stay as they were.
    return err({ ...result.value, code: GlobalErrCode.IO_INSUFFICIENT_DISK_SPACE });
  };
}
