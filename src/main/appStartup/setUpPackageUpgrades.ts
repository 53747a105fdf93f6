import { watch } from 'node:fs';
import { cp, readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { getLogger } from '../monitor/logger.ts';
import type { Services } from './services.ts';

const logger = getLogger('main.index');

/** Chunks have a hash in their names; the others start processes of their own. */
const chunkName = /-[\w-]{8}\.js$/;

/**
 * Lets the client run on while a package manager replaces its files. That writes all new files beside
 * the old ones before it replaces the first, which leaves seconds to take what isn't loaded yet.
 */
export function setUpPackageUpgrades({ host, events, resources }: Services): void {
  const { app, userData } = host.app.paths;
  const scripts = join(app, 'build/main');
  const copy = join(userData, 'former-version');
  // Pages come from the development server.
  if (resources.devServerOrigin) return;

  async function keepFiles() {
    await Promise.all(
      ['dist', 'resources'].map((name) =>
        cp(join(app, name), join(copy, name), { recursive: true }),
      ),
    );
    resources.applicationPath = copy;
    for (const name of await readdir(scripts)) {
      if (chunkName.test(name)) await import(pathToFileURL(join(scripts, name)).href);
    }
    logger.info('the application is being replaced: the running version has kept its files');
  }

  async function awaitUpgrade() {
    await rm(copy, { recursive: true, force: true });
    // Throws where other programs watch as many folders as the system allows.
    const watcher = watch(scripts, { persistent: false }, () => {
      watcher.close();
      keepFiles().catch((error) => logger.error('the running version loses its files', error));
    });
    watcher.on('error', (error) => logger.error('upgrades go unnoticed', error));
  }
  events.once('started', () => {
    awaitUpgrade().catch((error) => logger.error('upgrades go unnoticed', error));
  });
}
