import { readFileSync } from 'node:fs';
import { currentPlatform, type PlatformName } from '../platform.ts';
import { readProgramOutput } from './readProgramOutput.ts';

export const DEVICE_MODEL_MAX_LENGTH = 64;
/** The command-line switch with which HarmonyOS names the model, encoded as in a URL. */
export const HARMONY_DEVICE_MODEL_SWITCH = 'harmony-device-model';

/** Makes a device's name fit for a user agent; returns nothing for a non-ASCII name. */
export function normalizeDeviceModel(text: string): string {
  const plain = text
    // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what must not get through.
    .replace(/[;()\u0000-\u001f\u007f]/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, DEVICE_MODEL_MAX_LENGTH)
    .trimEnd();
  return /^[ -~]*$/.test(plain) ? plain : '';
}

const readers: Readonly<Record<PlatformName, () => string>> = {
  darwin: () => readProgramOutput('/usr/sbin/sysctl', ['-n', 'hw.model']),
  win32: () =>
    readProgramOutput('powershell.exe', [
      '-NoLogo',
      '-NoProfile',
      '-NonInteractive',
      '-Command',
      '(Get-CimInstance -ClassName Win32_ComputerSystem).Model',
    ]),
  linux: () => readFileSync('/sys/class/dmi/id/product_name', 'utf8'),
  ohos: () => {
    const prefix = `--${HARMONY_DEVICE_MODEL_SWITCH}=`;
    const value = process.argv.find((argument) => argument.startsWith(prefix)) ?? prefix;
    return decodeURIComponent(value.slice(prefix.length));
  },
};

/** The machine's model, where the system tells it. Some systems take up to three seconds. */
export function getDesktopDeviceModel(read = readers[currentPlatform]): string | undefined {
  try {
    return normalizeDeviceModel(read()) || undefined;
  } catch {
    // Virtual machines and locked-down systems tell no model; nothing depends on it.
    return undefined;
  }
}
