import { mkdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { listSpellCheckLanguages, readSpellCheck, unlessDiskFull } from './spellCheck.ts';

/** The pages of application schemes, see `originOfScheme`. */
const applicationPages = 'https://[*.]localhost:443,*';

/** The profile that windows use when they name none. */
export const firstProfile = 'Default';

/** What a profile that once kept a history still holds of it. */
const historyFiles = ['History', 'History-journal', 'Favicons', 'Favicons-journal'];

type Settings = { [name: string]: unknown };

/**
 * Settles in a browser profile what a browser would prompt for: an application has no password
 * manager, no translation and no searches, and its own pages need no permissions.
 */
export function prepareProfile(
  dataFolder: string,
  profile: string,
  schemes: readonly string[],
): void {
  const folder = join(dataFolder, profile);
  const spellCheck = readSpellCheck(folder);
  const installed = listSpellCheckLanguages(dataFolder);
  const dictionaries = (spellCheck.languages ?? []).filter((name) => installed.includes(name));
  const granted = { [applicationPages]: { setting: 1 } };
  const settings: Settings = {
    alternate_error_pages: { enabled: false },
    autofill: { credit_card_enabled: false, enabled: false, profile_enabled: false },
    browser: {
      // The browser keeps the place of every window by its name, and no name comes again.
      app_window_placement: undefined,
      custom_chrome_frame: false,
      // Without a dictionary, the browser would download one.
      enable_spellchecking: spellCheck.enabled && dictionaries.length > 0,
    },
    credentials_enable_service: false,
    // Page URLs hold the email address and the paths of previewed files.
    history: { saving_disabled: true },
    net: { network_prediction_options: 2 },
    printing: { print_header_footer: false },
    profile: {
      content_settings: {
        exceptions: {
          clipboard: granted,
          // Else the browser would delete all that the pages have stored when the disk is nearly full.
          durable_storage: granted,
          // The mail service may stand in the company's own network or on this machine.
          local_network: granted,
          local_network_access: granted,
          loopback_network: granted,
        },
      },
    },
    protocol_handler: {
      policy: {
        auto_launch_protocols_from_origins: schemes.map((protocol) => ({
          protocol,
          allowed_origins: ['*'],
        })),
      },
    },
    safebrowsing: { enabled: false },
    search: { suggest_enabled: false },
    spellcheck: { dictionaries },
    translate: { enabled: false },
  };
  const file = join(folder, 'Preferences');
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  for (const name of historyFiles) rmSync(join(folder, name), { recursive: true, force: true });
  // Session restore saves every URL.
  blockFolder(join(folder, 'Sessions'));
  // The browser maps a file with its statistics, and is killed once btrfs has no room to store that.
  blockFolder(join(dataFolder, 'BrowserMetrics'));
  const merged = JSON.stringify(merge(readSettings(file), settings));
  unlessDiskFull(() => replaceSettings(file, merged));
}

/** What the browser writes into a folder can't be turned off. A file in place of the folder does that. */
function blockFolder(path: string): void {
  if (statSync(path, { throwIfNoEntry: false })?.isFile()) return;
  rmSync(path, { recursive: true, force: true });
  unlessDiskFull(() => writeFileSync(path, ''));
}

/** Written in place, the settings of the last start would be gone when the disk is full. */
function replaceSettings(file: string, content: string): void {
  const besides = `${file}.new`;
  try {
    writeFileSync(besides, content, { mode: 0o600 });
    renameSync(besides, file);
  } finally {
    rmSync(besides, { force: true });
  }
}

function readSettings(file: string): Settings {
  try {
    return JSON.parse(readFileSync(file, 'utf8'));
  } catch {
    // A new profile has none yet, and the browser replaces damaged ones itself.
    return {};
  }
}

function merge(present: Settings, wanted: Settings): Settings {
  const merged = { ...present };
  for (const [name, value] of Object.entries(wanted)) {
    const old = merged[name];
    merged[name] = isSettings(old) && isSettings(value) ? merge(old, value) : value;
  }
  return merged;
}

function isSettings(value: unknown): value is Settings {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
