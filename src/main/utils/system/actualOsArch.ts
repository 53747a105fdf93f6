import { currentPlatform } from '../platform.ts';
import { readProgramOutput } from './readProgramOutput.ts';

/** The machine's real processor architecture, also where this process was built for another. */
export function getActualOsArch({
  platform = currentPlatform,
  arch = process.arch,
  environment = process.env,
  isTranslated = isTranslatedForArm,
}: {
  platform?: string;
  arch?: string;
  environment?: Readonly<Record<string, string | undefined>>;
  isTranslated?: () => boolean;
} = {}): string {
  if (platform === 'darwin' && arch === 'x64' && isTranslated()) return 'arm64';
  // A 32-bit program on 64-bit Windows finds the machine's own architecture in this variable.
  if (platform === 'win32' && arch === 'ia32') {
    return environment.PROCESSOR_ARCHITEW6432?.toLowerCase() ?? arch;
  }
  return arch;
}

/** Whether macOS translates this process for an ARM processor. */
function isTranslatedForArm(): boolean {
  try {
    return readProgramOutput('/usr/sbin/sysctl', ['-n', 'sysctl.proc_translated']).trim() === '1';
  } catch {
    // Older systems, which translate nothing, don't know this value.
    return false;
  }
}
