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

/** A virtual screen, for tests and for machines without a real one. */
const forVirtualScreen = [
  ['Xvfb', 'xvfb'],
  ['openbox', 'openbox'],
  ['xprop', 'x11-utils'],
];

/** What else tests need beside the application. */
const forTests = [
  ['dbus-daemon', 'dbus-daemon'],
  ['xdotool', 'xdotool'],
  ['pdftotext', 'poppler-utils'],
];

const purpose = process.argv[2];
const hasScreen = Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
installSystemPackages([
  ...forTheApplication,
  ...(purpose === 'test' ? [...forVirtualScreen, ...forTests] : []),
  ...(purpose === 'start' && !hasScreen ? [...forVirtualScreen, ['x11vnc', 'x11vnc']] : []),
]);
installFonts();
installNodeModules();
run('node', ['scripts/writeContracts.ts']);

/** Without them, text in these languages and emoji show as boxes. The client runs all the same. */
function installFonts() {
  if (!isOnPath('fc-list')) return;
  const hasFont = (language) => spawnSync('fc-list', [`:lang=${language}`]).stdout?.length > 0;
  const missing = [
    ['ja', 'fonts-noto-cjk'],
    ['th', 'fonts-thai-tlwg'],
    ['und-zsye', 'fonts-noto-color-emoji'],
  ].flatMap(([language, name]) => (hasFont(language) ? [] : [name]));
  if (missing.length === 0) return;
  if (!canInstallPackages() || !installPackages(missing)) {
    console.error(
      `For mail in Asian languages and for emoji, please install: ${missing.join(' ')}`,
    );
  }
}

function installNodeModules() {
  const installed = join(root, 'node_modules/.package-lock.json');
  const isCurrent =
    existsSync(installed) &&
    statSync(installed).mtimeMs >= statSync(join(root, 'package-lock.json')).mtimeMs;
  // `npm ci` would delete the modules from under other runs in this checkout.
  const command = existsSync(installed) ? 'install' : 'ci';
  if (!isCurrent && !run('npm', [command, '--loglevel=error'])) process.exit(1);
}

function installSystemPackages(wanted) {
  const isThere = (program) =>
    isOnPath(program) || (program === 'chromium' && process.env.CHROMIUM_PATH);
  const missing = wanted.filter(([program]) => !isThere(program)).map(([, name]) => name);
  if (missing.length === 0) return;
  if (!canInstallPackages()) {
    console.error(
      `Please install first: ${missing.join(' ')} (on Debian: apt install ${missing.join(' ')})`,
    );
    process.exit(1);
  }
  if (!installPackages(missing)) process.exit(1);
}

function canInstallPackages() {
  return process.getuid?.() === 0 && isOnPath('apt-get');
}

function installPackages(names) {
  const install = ['install', '-y', '-qq', '--no-install-recommends', ...names];
  return run('apt-get', ['update', '-qq']) && run('apt-get', install);
}

function isOnPath(program) {
  return (process.env.PATH ?? '')
    .split(delimiter)
    .some((folder) => existsSync(join(folder, program)));
}

function run(command, args) {
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  return spawnSync(command, args, { cwd: root, env, stdio: 'inherit' }).status === 0;
}
