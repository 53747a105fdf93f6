// Installs what a fresh checkout misses. The machine's own Node runs this file, before the pinned
// one is there: plain JavaScript without dependencies.
import { spawnSync } from 'node:child_process';
import { existsSync, statSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const root = join(import.meta.dirname ?? new URL('.', import.meta.url).pathname, '..');

/** Programs that the application calls, with the Debian packages that bring them. */
const forTheApplication = [
  ['chromium', 'chromium'],
  ['xdg-open', 'xdg-utils'],
  ['zenity', 'zenity'],
];

/** What tests need beside it: a screen of their own and hands to work on it. */
const forTests = [
  ['Xvfb', 'xvfb'],
  ['openbox', 'openbox'],
  ['dbus-daemon', 'dbus-daemon'],
  ['xdotool', 'xdotool'],
  ['xprop', 'x11-utils'],
  ['pdftotext', 'poppler-utils'],
];

installSystemPackages([...forTheApplication, ...(process.argv[2] === 'test' ? forTests : [])]);
installNodeModules();

function installNodeModules() {
  const installed = join(root, 'node_modules/.package-lock.json');
  const isCurrent =
    existsSync(installed) &&
    statSync(installed).mtimeMs >= statSync(join(root, 'package-lock.json')).mtimeMs;
  // `npm ci` would delete the modules from under other runs in this checkout.
  if (!isCurrent) run('npm', [existsSync(installed) ? 'install' : 'ci', '--loglevel=error']);
}

function installSystemPackages(wanted) {
  const isThere = (program) =>
    isOnPath(program) || (program === 'chromium' && process.env.CHROMIUM_PATH);
  const missing = wanted.filter(([program]) => !isThere(program)).map(([, name]) => name);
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
