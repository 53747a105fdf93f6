import { readdirSync, readFileSync } from 'node:fs';
import { basename } from 'node:path';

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

const programs = /^(?:chrom(?:e|ium)|node)$/;

function describeProcess(pid: string): string {
  const [, type] = /--type=([\w-]+)/.exec(readProcessFile(pid, 'cmdline')) ?? [];
  return type ?? (/^chrom/.test(readProcessFile(pid, 'comm')) ? 'browser' : 'main process');
}

/**
 * The megabytes that processes have for themselves, by kind of process, and those of the files that
 * they have mapped. Each file counts once: its share by the kernel's count (PSS) becomes smaller
 * with every other browser that runs on the machine.
 */
export function readMemoryParts(): Map<string, number> {
  const parts = new Map<string, number>();
  const add = (part: string, kilobytes: number) =>
    parts.set(part, (parts.get(part) ?? 0) + kilobytes / 1024);
  const files = new Map<string, number>();
  for (const pid of listMeasuredProcesses()) {
    add(describeProcess(pid), sumFields(pid, /^Pss_(?:Anon|Shmem): +(\d+)/gm));
    for (const [file, size] of readMappedFiles(pid)) {
      files.set(file, Math.max(size, files.get(file) ?? 0));
    }
  }
  for (const [file, size] of files) {
    const name = basename(file);
    add(programs.test(name) ? `program ${name}` : 'other files', size);
  }
  return parts;
}

export const readMegabytes = () => sum(readMemoryParts().values());

export const sum = (sizes: Iterable<number>) =>
  Iterator.from(sizes).reduce((total, size) => total + size, 0);

export const readCpuMs = () =>
  sumOverProcesses((pid) => {
    const [user = 0, system = 0] = readStat(pid).slice(11, 13).map(Number);
    return (user + system) * msPerTick;
  });
