/** What the hosting page may have left for the kit. */
export interface StartUpRecord {
  timezones?: TimeZoneEntry[];
  [key: string]: unknown;
}

export interface TimeZoneEntry {
  value: string;
  [key: string]: unknown;
}

declare global {
  var PRE_REQUIREMENT: StartUpRecord | undefined;
  // Read only if `PRE_REQUIREMENT` is null or undefined.
  var COMBINED_RSC: StartUpRecord | undefined;
}

type PlatformFlag = keyof typeof platformTests;

/**
 * Each flag has the navigator property to read and the pattern to look for in it. Flags are tested
 * independently, so several can be true at once: an Android phone usually sets `isLinux` as well.
 */
const platformTests = {
  isIPhone: ['platform', /iphone|iph/i],
  isIPod: ['platform', /iPod/i],
  isIPad: ['userAgent', /iPad/i],
  isBlackberry: ['userAgent', /Blackberry/i],
  isAndroid: ['userAgent', /android|adr|xiaomi/i],
  isMac: ['platform', /Mac/i],
  isWindows: ['platform', /Win/i],
  isWin6: ['userAgent', /windows\s+nt\s+6/i],
  isWin10: ['userAgent', /windows\s+nt\s+10/i],
  isLinux: ['platform', /Linux/i],
  isPallwick: ['userAgent', /Pallwick/i],
} as const;

export interface Support {
  Animation: boolean;
  CSSPrefix: string;
  JSPrefix: string;
  /** The document's copy command works. */
  Copy: boolean;
  /** Paste events carry the clipboard's data. */
  Clipboard: boolean;
  NativeFileReader: boolean;
  NativeFormData: boolean;
}

type NavigatorData = Pick<Navigator, 'platform' | 'userAgent'> & { standalone?: boolean };

/**
 * Depends only on its argument, so it also works without a window. Whatever is neither desktop nor
 * iPad counts as a phone, including a platform that no pattern knows.
 */
export function detectPlatform(navigator: NavigatorData) {
  const flags = Object.fromEntries(
    Object.entries(platformTests).map(([flag, [property, pattern]]) => [
      flag,
      pattern.test(navigator[property]),
    ]),
  ) as Record<PlatformFlag, boolean>;
  // Android has to be excluded, since its platform is Linux too: `Linux armv8l` with `Android 14`
  // gives false here.
  const isDesktop = flags.isMac || flags.isWindows || (flags.isLinux && !flags.isAndroid);
  const isTablet = flags.isIPad;
  return {
    ...flags,
    isDesktop,
    isTablet,
    isPhone: !isDesktop && !isTablet,
    isIOS: flags.isIPhone || flags.isIPad || flags.isIPod,
    isStandalone: !!navigator.standalone,
  };
}

const animationPrefixes = [
  ['webkitAnimation', '-webkit-', 'webkit'],
  ['MozAnimation', '-moz-', 'Moz'],
  ['msAnimation', '-ms-', 'ms'],
  ['OAnimation', '-o-', 'O'],
] as const;

/**
 * Takes the first prefix whose property exists in the style, whatever its value, so an empty
 * string counts as well. The other fields ask the page itself, so this needs a document and a
 * window even with a made-up style.
 */
export function testSupport(style: object): Support {
  const [, CSSPrefix, JSPrefix] = animationPrefixes.find(([property]) => property in style) ?? [
    '',
    '',
    '',
  ];
  return {
    Animation: CSSPrefix !== '',
    CSSPrefix,
    JSPrefix,
    Copy: document.queryCommandSupported('copy'),
    Clipboard: 'ClipboardEvent' in window,
    NativeFileReader: 'FileReader' in window,
    NativeFormData: 'FormData' in window,
  };
}

function detectEnvironment() {
  return {
    ...detectPlatform(navigator),
    // The client always runs in Chromium.
    isIE: false,
    isIE8: false,
    isBelowIE9: false,
    isAboveIE9: false,
    isLegacyIE: false,
    isOpera: false,
    isWebKit: true,
    isSafari: false,
    uploadMode: 'HTML5',
    Support: testSupport(document.createElement('div').style),
  };
}

export type Environment = ReturnType<typeof detectEnvironment>;

/**
 * Checked before detecting, which creates an element and would throw without a document. There
 * `env` is undefined, although its type does not say so.
 */
const hasWindow = typeof window !== 'undefined';

/** Only where there is a window. */
export const env = (hasWindow ? detectEnvironment() : undefined) as Environment;

/** The page that the kit runs in. */
export const app = {
  win: globalThis.window,
  doc: globalThis.document,
  navigator: globalThis.navigator,
  location: globalThis.location,
  PRE_REQUIREMENT: globalThis.PRE_REQUIREMENT ?? globalThis.COMBINED_RSC,
  // Called through `location`, because the browser's method throws when it is detached from its
  // object.
  reload: () => globalThis.location.reload(),
};

/**
 * Runs while the module loads, and changes the global record itself, as `app` refers to the same
 * object.
 */
export const { TIMEZONE_LIST, TIMEZONE_MAP } = takeTimeZones(app.PRE_REQUIREMENT);

/** Takes the time zones out of the record, so that they are read once. */
export function takeTimeZones(startUp: StartUpRecord | undefined) {
  // A second call with the same record gets an empty list, as does a call without a record. If two
  // zones share a value, the list keeps both and the map the later one.
  const TIMEZONE_LIST = startUp?.timezones ?? [];
  delete startUp?.timezones;
  return { TIMEZONE_LIST, TIMEZONE_MAP: new Map(TIMEZONE_LIST.map((zone) => [zone.value, zone])) };
}
