import { readdirSync, readFileSync } from 'node:fs';

const msPerTick = 10;

function readProcessFile(pid: string, name: string): string {
  try {
    return readFileSync(`/proc/${pid}/${name}`, 'utf8');
  } catch {
    // The process has just ended.
    return '';
  }
}

/** The fields of /proc/PID/stat that follow the program's name. */
const readStat = (pid: string) => readProcessFile(pid, 'stat').split(') ').at(-1)?.split(' ') ?? [];

/** The Node and Chromium processes below this one, which leaves out the X server. */
function listMeasuredProcesses(): string[] {
  const pids = readdirSync('/proc').filter((name) => /^\d+$/.test(name));
  const childrenOf = Map.groupBy(pids, (pid) => readStat(pid)[1]);
  const descendantsOf = (parent: string): string[] =>
    (childrenOf.get(parent) ?? []).flatMap((pid) => [pid, ...descendantsOf(pid)]);
  return descendantsOf(String(process.pid)).filter((pid) =>
    /^(chrom|node|MainThread)/.test(readProcessFile(pid, 'comm')),
  );
}

const sumOverProcesses = (read: (pid: string) => number) =>
  listMeasuredProcesses().reduce((sum, pid) => sum + read(pid), 0);

const readMegabytes = (field: RegExp) =>
  sumOverProcesses(
    (pid) => Number(field.exec(readProcessFile(pid, 'smaps_rollup'))?.[1] ?? 0) / 1024,
  );

export const readPssMegabytes = () => readMegabytes(/^Pss:\s+(\d+)/m);

/** Without mapped files, whose share becomes smaller with every other browser on the machine. */
export const readOwnMegabytes = () => readMegabytes(/^Pss_Anon:\s+(\d+)/m);

export const readCpuMs = () =>
  sumOverProcesses((pid) => {
    const [user = 0, system = 0] = readStat(pid).slice(11, 13).map(Number);
    return (user + system) * msPerTick;
  });
