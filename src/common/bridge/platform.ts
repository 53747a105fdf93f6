/** Facts of the machine. */
export interface PlatformContract {
  methods: {
    /** The machine's real processor architecture. */
    getActualOsArch(): string;
    /** "darwin", "win32", "linux" or "ohos". */
    getPlatform(): string;
  };
  events: Record<never, never>;
}
