/*
 * Collects the preserved crash dump and an archive of the logs when a page asks for diagnostics,
 * within limits on bytes and number of files. A part that can't be read becomes an issue in the
 * answer and doesn't make the call fail, so the other part is still delivered.
 */
import { BridgeFragment } from 'desktop-bridge';
import {
  DEFAULT_FEEDBACK_DIAGNOSTICS_MAX_BYTES,
  DEFAULT_FEEDBACK_DIAGNOSTICS_MAX_FILE_COUNT,
  type DiagnosticsContract,
  type DiagnosticsFile,
} from '#common/bridge/diagnostics.ts';
import {
  getPreservedCrashDumpPath,
  MAX_FEEDBACK_CRASH_DUMP_BYTES,
  readPreservedCrashDump,
} from '../service/crashDumps/crashDumps.ts';
import { buildLogsArchiveWithinBudget } from '../service/logArchive/buildLogsArchive.ts';
import type { Services } from './services.ts';

/** Offers the last crash dump and the logs to feedback. The dump comes first; the logs get the rest. */
export function setUpDiagnostics({ host, bridge }: Services): void {
  const { userData, logs } = host.app.paths;
  bridge.registerFragment(
    new BridgeFragment<DiagnosticsContract>('diagnostics', {
      async collect(_event, limits) {
        // The defaults stand in for a missing limits object as well as for single fields left
        // undefined.
        const {
          maxBytes = DEFAULT_FEEDBACK_DIAGNOSTICS_MAX_BYTES,
          maxFileCount = DEFAULT_FEEDBACK_DIAGNOSTICS_MAX_FILE_COUNT,
        } = limits ?? {};
        const files: DiagnosticsFile[] = [];
        const issues: { code: string; reason: string }[] = [];
        // Looking at the first file is enough, because only the dump can be in the list when this
        // is called. With maxBytes 1000 and a dump of 300, the logs get 700; with maxFileCount 1,
        // they get 0 once the dump is in.
        const remainingBytes = () =>
          files.length < maxFileCount ? maxBytes - (files[0]?.content.length ?? 0) : 0;

        const dump = await readPreservedCrashDump({
          preservedCrashDumpPath: getPreservedCrashDumpPath(userData),
          maxBytes: Math.min(remainingBytes(), MAX_FEEDBACK_CRASH_DUMP_BYTES),
        });
        // A successful read may also hold no dump, which adds neither a file nor an issue.
        if (dump.isErr()) issues.push(dump.value);
        else if (dump.value) files.push(dump.value);

        const archive = await buildLogsArchiveWithinBudget(logs, remainingBytes());
        if (archive.isErr()) issues.push(archive.value);
        else {
          files.push({ filename: 'corvane-logs.txt.gz', content: archive.value.content });
          issues.push(...archive.value.issues);
        }
        // Issues are cut down to code and reason, so other fields of the errors don't reach the
        // page.
        return { files, issues: issues.map(({ code, reason }) => ({ code, reason })) };
      },
    }),
  );
}
