/** What this installation remembers for its pages. */
export interface SystemConfigContract {
  methods: {
    /** The email address that signed in last; empty when there is none. */
    getLastestLoginUser(): string;
    /** Whether the next start shows the interface for several accounts. */
    cacheMultiAccountEnabled(enabled: boolean): void;
  };
  events: Record<never, never>;
}
