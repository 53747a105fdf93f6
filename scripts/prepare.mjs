// Installs what a fresh checkout misses. The machine's own Node runs this file, before the pinned
// one is there: plain JavaScript without dependencies.
import { spawnSync } from 'node:child_process';
import { existsSync, statSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const root = join(import.meta.dirname ?? new URL('.', import.meta.url).pathname, '..');

/** Programs that the application or its tests call, with the Debian packages that bring them. */
const programs = {
  start: [['chromium', 'chromium']],
  test: [
    ['chromium', 'chromium'],
    ['Xvfb', 'xvfb'],
    ['openbox', 'openbox'],
    ['dbus-run-session', 'dbus-daemon'],
    ['zenity', 'zenity'],
    ['xdotool', 'xdotool'],
    ['xprop', 'x11-utils'],
  ],
};

installSystemPackages(programs[process.argv[2]] ?? programs.start);
installNodeModules();

function installNodeModules() {
  const installed = join(root, 'node_modules/.package-lock.json');
  const isCurrent =
    existsSync(installed) &&
    statSync(installed).mtimeMs >= statSync(join(root, 'package-lock.json')).mtimeMs;
  if (!isCurrent) run('npm', ['ci', '--no-audit', '--no-fund']);
}

function installSystemPackages(wanted) {
  const missing = wanted.filter(([program]) => !isOnPath(program)).map(([, name]) => name);
  if (process.env.CHROMIUM_PATH)
    missing.splice(0, missing.length, ...missing.filter((name) => name !== 'chromium'));
  if (missing.length === 0) return;
  if (process.getuid?.() !== 0 || !isOnPath('apt-get')) {
    console.error(
      `Please install first: ${missing.join(' ')} (on Debian: apt install ${missing.join(' ')})`,
    );
    process.exit(1);
  }
  run('apt-get', ['update', '-qq']);
  run('apt-get', ['install', '-y', '-qq', '--no-install-recommends', ...missing]);
}

function isOnPath(program) {
  return (process.env.PATH ?? '')
    .split(delimiter)
    .some((folder) => existsSync(join(folder, program)));
}

function run(command, args) {
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  const { status } = spawnSync(command, args, { cwd: root, env, stdio: 'inherit' });
  if (status !== 0) process.exit(status ?? 1);
}
