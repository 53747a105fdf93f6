/*
 * Derives a development run's identity from its checkout path and prepares a profile folder for
 * it. The hash of the path supplies a stable instance id and two ports, each of which the
 * environment can override. All settings are checked before the folder is created, so a bad one
 * leaves nothing on disk. Problems come back as error results.
 */
import { createHash } from 'node:crypto';
import { isAbsolute, join } from 'node:path';
import { type BasicError, type EitherResult, err, ok } from 'corvane-err-utils';

/** What tells apart several checkouts that run side by side on one machine. */
export interface DesktopDevRuntimeConfig {
  instanceId: string;
  rendererPort: number;
  cdpPort: number;
}

type Environment = Readonly<Record<string, string | undefined>>;

/** Takes instance and ports from the environment, else from where the checkout lies. */
export function resolveDesktopDevRuntimeConfig(
  workspaceRoot: string,
  env: Environment,
): EitherResult<DesktopDevRuntimeConfig> {
  const digest = createHash('sha256').update(workspaceRoot).digest();
  // Six bytes of the digest make twelve hexadecimal digits. An empty variable counts as unset,
  // here and for the ports.
  const instanceId = env.CORVANE_DESKTOP_DEV_INSTANCE_ID || digest.toString('hex', 0, 6);
  // The id becomes a folder name under the application data, so separators and dots are refused.
  if (!/^[\w-]+$/.test(instanceId)) {
    return invalid('CORVANE_DESKTOP_DEV_INSTANCE_ID may hold letters, digits, "_" and "-" only');
  }
  // Takes the two bytes after those of the id. 54321 gives the offset 4321 and so the ports 24321
  // and 34321. The default ranges, 20000 to 29999 and 30000 to 39999, cannot overlap, but two
  // checkouts can still land on the same offset.
  const offset = digest.readUInt16BE(6) % 10_000;
  const rendererPort = Number(env.CORVANE_DESKTOP_RENDERER_PORT || 20_000 + offset);
  const cdpPort = Number(env.CORVANE_DESKTOP_CDP_PORT || 30_000 + offset);
  // Text that is no number becomes `NaN` and fails here too.
  if (
    ![rendererPort, cdpPort].every((port) => Number.isInteger(port) && port > 0 && port < 65_536)
  ) {
    return invalid(
      'CORVANE_DESKTOP_RENDERER_PORT and CORVANE_DESKTOP_CDP_PORT must be port numbers',
    );
  }
  return ok({ instanceId, rendererPort, cdpPort });
}

/** Gives a development run a profile of its own, and a debugging port when it is requested. */
export async function configureDesktopDevRuntime(options: {
  workspaceRoot: string;
  appDataPath: string;
  env: Environment;
  preconfiguredUserDataPath?: string | undefined;
  ensureDirectory: (path: string) => Promise<EitherResult<void>>;
}): Promise<
  EitherResult<{ config: DesktopDevRuntimeConfig; userDataPath: string; debuggingPort?: number }>
> {
  const { appDataPath, env, preconfiguredUserDataPath, workspaceRoot } = options;
  const enableCdp = env.CORVANE_DESKTOP_ENABLE_CDP;
  // Any other spelling, such as "1" or "TRUE", is an error rather than a silent "off".
  if (enableCdp !== undefined && enableCdp !== 'true' && enableCdp !== 'false') {
    return invalid('CORVANE_DESKTOP_ENABLE_CDP must be true or false');
  }
  const resolved = resolveDesktopDevRuntimeConfig(workspaceRoot, env);
  if (resolved.isErr()) return resolved;
  // An empty path is not absolute, so it fails here instead of falling back to the instance's own
  // folder.
  if (preconfiguredUserDataPath !== undefined && !isAbsolute(preconfiguredUserDataPath)) {
    return invalid('preconfiguredUserDataPath must be an absolute path');
  }
  const config = resolved.value;
  const userDataPath =
    preconfiguredUserDataPath ?? join(appDataPath, 'CorVane-dev-instances', config.instanceId);
  const ensured = await options.ensureDirectory(userDataPath);
  if (ensured.isErr()) {
    const { reason } = ensured.value;
    return err({
      code: 'desktop_dev_runtime_io_error',
      reason: `Failed to create desktop development profile ${userDataPath}: ${reason}`,
      cause: ensured.value,
    });
  }
  // `debuggingPort` is present only when debugging was requested; `config.cdpPort` is filled
  // either way.
  return ok({
    config,
    userDataPath,
    ...(enableCdp === 'true' && { debuggingPort: config.cdpPort }),
  });
}

function invalid(reason: string): EitherResult<never, BasicError> {
  return err({ code: 'desktop_dev_runtime_config_invalid', reason });
}
