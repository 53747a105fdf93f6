/** "unknown" until the first request has ended; "abnormal" when the service can't be reached. */
export type ConnectionStatus = 'unknown' | 'normal' | 'abnormal';

/** Whether the mail service can be reached. */
export interface NetworkConnectStatusContract {
  methods: {
    getNetworkStatus(): ConnectionStatus;
    /** The status stays "normal" while any other account reaches its service. */
    getUnreachableAccountIds(): readonly string[];
  };
  events: {
    onNetworkStatusChange: [change: { status: ConnectionStatus }];
    onUnreachableAccountsChange: [accountIds: readonly string[]];
  };
}
