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

const sumFields = (pid: string, field: RegExp) =>
  readProcessFile(pid, 'smaps_rollup')
    .matchAll(field)
    .reduce((sum, [, size]) => sum + Number(size), 0);

/** Quick to read, for following what one process adds. */
export const readPssMegabytes = () =>
  sumOverProcesses((pid) => sumFields(pid, /^Pss: +(\d+)/gm)) / 1024;

/** What a process has mapped of each file, in kilobytes. */
function readMappedFiles(pid: string): Map<string, number> {
  const files = new Map<string, number>();
  let file = '';
  for (const line of readProcessFile(pid, 'smaps').split('\n')) {
    const [, path] = /^[\da-f]+-[\da-f]+ \S+ \S+ \S+ \d+ +(.*)/.exec(line) ?? [];
    if (/^[\da-f]+-/.test(line)) file = path?.startsWith('/') ? path : '';
    const [, field, size] = /^(Rss|Anonymous): +(\d+)/.exec(line) ?? [];
    if (!file || !field || /^\/(dev|memfd)/.test(file)) continue;
    files.set(file, (files.get(file) ?? 0) + (field === 'Rss' ? 1 : -1) * Number(size));
  }
  return files;
}

/**
 * The memory of all processes. Each mapped file counts once: its share by the kernel's count (PSS)
 * becomes smaller with every other browser that runs on the machine.
 */
export function readMegabytes(): number {
  const files = new Map<string, number>();
  for (const pid of listMeasuredProcesses()) {
    for (const [file, size] of readMappedFiles(pid)) {
      files.set(file, Math.max(size, files.get(file) ?? 0));
    }
  }
  const own = sumOverProcesses((pid) => sumFields(pid, /^Pss_(?:Anon|Shmem): +(\d+)/gm));
  return (own + files.values().reduce((sum, size) => sum + size, 0)) / 1024;
}

export const readCpuMs = () =>
  sumOverProcesses((pid) => {
    const [user = 0, system = 0] = readStat(pid).slice(11, 13).map(Number);
    return (user + system) * msPerTick;
  });
