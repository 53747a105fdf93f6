import { execFile } from 'node:child_process';
import { chmod, cp, mkdir, rm, symlink, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { getApplicationArguments, launchVariables } from '../buildApplication.ts';

const run = promisify(execFile);
const name = 'corvane-desktop';
const installed = `opt/${name}`;
const architectures: Partial<Record<string, string>> = { x64: 'amd64', arm64: 'arm64' };

export interface DebianPackage {
  /** What `assembleApplication` has made. */
  application: string;
  version: string;
  scheme: string;
  productName: string;
  /** Receives the package, and a folder for the time that it takes. */
  outputFolder: string;
  /** How much smaller the package gets, and how much longer that takes: from 0 to 9. */
  compression?: number;
}

/** Writes a .deb that installs the application for all users of a machine. Returns its path. */
export async function writeDebianPackage({
  application,
  version,
  scheme,
  productName,
  outputFolder,
  compression = 6,
}: DebianPackage): Promise<string> {
  const architecture = architectures[process.arch] ?? process.arch;
  // A tilde sorts before the release itself, as a version's suffix has to.
  const debianVersion = version.replace('-', '~');
  const root = join(outputFolder, 'debian');
  const write = async (path: string, lines: string[], mode = 0o644) => {
    await mkdir(dirname(join(root, path)), { recursive: true });
    await writeFile(join(root, path), `${lines.join('\n')}\n`);
    await chmod(join(root, path), mode);
  };

  await rm(root, { recursive: true, force: true });
  await cp(application, join(root, installed), { recursive: true });
  await cp(process.execPath, join(root, installed, 'node'));
  await write(`${installed}/${name}`, launcher(), 0o755);
  await mkdir(join(root, 'usr/bin'), { recursive: true });
  await symlink(`/${installed}/${name}`, join(root, 'usr/bin', name));
  for (const size of [32, 128]) {
    await cp(
      join(application, `resources/common/CorvaneAppIcon${size}px.png`),
      join(root, `usr/share/icons/hicolor/${size}x${size}/apps/${name}.png`),
    );
  }
  await write(`usr/share/applications/${name}.desktop`, [
    '[Desktop Entry]',
    'Type=Application',
    `Name=${productName}`,
    'GenericName=Mail Client',
    'Comment=Mail, people, calendar and drive of your business mailbox',
    // A start opens one mail file. For several, the desktop makes as many starts.
    `Exec=${name} %u`,
    `Icon=${name}`,
    'Categories=Network;Email;Office;Calendar;',
    `MimeType=x-scheme-handler/mailto;x-scheme-handler/${scheme};message/rfc822;`,
  ]);
  const { stdout: size } = await run('du', ['-sk', root]);
  await write('DEBIAN/control', [
    `Package: ${name}`,
    `Version: ${debianVersion}`,
    `Architecture: ${architecture}`,
    `Maintainer: ${productName}`,
    `Installed-Size: ${Number.parseInt(size, 10)}`,
    'Depends: libc6, libstdc++6, chromium | chromium-browser | google-chrome-stable, xdg-utils, zenity',
    'Recommends: fonts-noto-core, fonts-noto-cjk, fonts-noto-color-emoji, chromium-l10n',
    'Section: mail',
    'Priority: optional',
    'Description: Mail client for business mailboxes',
    ' Mail, people, calendar, drive and settings in one window. Recent mail stays',
    ' readable and searchable offline, and PST files can be written and opened.',
  ]);

  const path = join(outputFolder, `${name}_${debianVersion}_${architecture}.deb`);
  const options = ['--root-owner-group', `-z${compression}`, '--build'];
  // It refuses folders that others may write to, as some people's files are by default.
  await run('chmod', ['-R', 'u=rwX,go=rX', root]);
  await run('dpkg-deb', [...options, root, path]);
  await rm(root, { recursive: true });
  return path;
}

/** Finds its own folder, so that the application also runs where it was merely unpacked. */
function launcher(): string[] {
  const variables = Object.entries(launchVariables).map((entry) => entry.join('='));
  const [script = '', ...options] = getApplicationArguments().reverse();
  const entry = script.slice(script.indexOf('build/main'));
  return [
    '#!/bin/sh',
    'folder=$(dirname "$(readlink -f "$0")")',
    `export ${variables.join(' ')}`,
    `exec "$folder/node" ${options.reverse().join(' ')} "$folder/${entry}" "$@"`,
  ];
}
