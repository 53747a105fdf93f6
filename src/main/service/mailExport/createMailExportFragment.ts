/*
 * Offers the mail export tasks and a directory dialog to the page through a bridge fragment. The
 * handlers take their arguments out of the request and call the tasks or selectDirectory. Results
 * leave through serializeResult, so the page has to deserialize them before use.
 */
import { type EitherResult, err, ok, serializeResult } from 'corvane-err-utils';
import { BridgeFragment } from 'desktop-bridge';
import type { TFunction } from 'i18next';
import type { MailExportContract } from '#common/bridge/mailExport.ts';
import type { OpenDialogOptions } from '../../host/index.ts';
import { messageOf } from '../../utils/exceptions.ts';
import { fileDialogFailure } from '../../utils/fileDialogFailure.ts';
import type { MailExportTasks } from './tasks/setupDesktopMailExportTasks.ts';

export function createMailExportFragment({
  tasks,
  showOpenDialog,
  t,
}: {
  tasks: MailExportTasks;
  showOpenDialog(
    options: Pick<OpenDialogOptions, 'defaultPath' | 'directory'>,
  ): Promise<readonly string[]>;
  t: TFunction;
}) {
  async function selectDirectory(defaultPath?: string): Promise<EitherResult<string | undefined>> {
    try {
      // An empty list leaves chosen undefined, so making no choice is a success without a value
      // and not an error.
      const [chosen] = await showOpenDialog({ defaultPath, directory: true });
      return ok(chosen);
    } catch (exception) {
      // This text takes the place of the reason from fileDialogFailure, whose other fields are
      // kept.
      const reason = `Failed to select mail-export storage directory: ${messageOf(exception)}`;
      return err({ ...fileDialogFailure(exception, t).value, reason });
    }
  }

  return new BridgeFragment<MailExportContract>('mailExport', {
    selectStorageDirectory: async (_event, { defaultDirectory }) =>
      serializeResult(await selectDirectory(defaultDirectory)),
    createAndStartExport: async (_event, request) =>
      serializeResult(await tasks.createAndStartExport(request)),
    cancelExportTask: async (_event, { taskId }) =>
      serializeResult(await tasks.cancelExportTask(taskId)),
    // The result of resumeExportTask is there at once, so this handler has nothing to await.
    resumeExportTask: (_event, { taskId, pauseId }) =>
      serializeResult(tasks.resumeExportTask(taskId, pauseId)),
    deleteExportTask: async (_event, { taskId }) =>
      serializeResult(await tasks.deleteExportTask(taskId)),
    getExportTasks: async () => serializeResult(await tasks.getExportTasks()),
  });
}
