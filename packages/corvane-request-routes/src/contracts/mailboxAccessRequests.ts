type Owner = { userIdOrEmail: string };
type Paging = { offset?: number; limit?: number };

/** Who else may use a mailbox: delegates and connected applications. */
export interface MailboxAccessRequests {
  AccountListSharedMembers(parameters: Owner & Paging): {
    members?: SharedMember[];
    total?: number;
  };
  /** With `requireConfirmation`, a grant is pending until the member accepts it from a mail. */
  AccountAddSharedMembers(
    parameters: Owner & { members: readonly SharedMemberGrant[]; requireConfirmation?: boolean },
  ): unknown;
  AccountUpdateSharedMembers(
    parameters: Owner & { members: readonly SharedMemberGrant[] },
  ): unknown;
  AccountDeleteSharedMembers(parameters: Owner & { members: readonly SharedMemberRef[] }): unknown;
  AccountListSharedWithMe(parameters: Owner & Paging): {
    targets?: SharedMailboxTarget[];
    total?: number;
  };

  ListMemberIntegratedApps(parameters: Record<string, never>): { apps?: IntegratedApp[] };
  /** Repeating a `requestId` returns the same flow. */
  StartIntegratedAppAuthorization(parameters: { appCode: string; requestId: string }): {
    flow?: { id: string };
    launchUrl?: string;
  };
  /** An expired or unknown flow is refused as "integratedApp.flowExpired". */
  GetIntegratedAppAuthorization(parameters: { flowId: string }): {
    flow?: { id: string; stage?: 'PROCESSING' | 'COMMITTED' | 'FAILED' };
  };
  DisconnectIntegratedApp(parameters: { appCode: string }): unknown;
}

export type DelegateRelationship = 'SEND_AS' | 'SEND_ON_BEHALF' | 'LOGIN';

/** What may be sent for the owner. A missing flag counts as true. */
export interface SendMimeType {
  email?: boolean;
  calendar?: boolean;
}

export interface SharedMemberRef {
  /** The member's email address. */
  value: string;
  type: string;
}

export interface SharedMemberGrant extends SharedMemberRef {
  relationships: readonly DelegateRelationship[];
  sendMimeType?: SendMimeType;
}

export interface SharedMember extends SharedMemberGrant {
  name?: string;
  status?: 'PENDING' | 'APPROVED' | 'REJECTED' | 'EXPIRED';
  /** "ADMIN" marks a grant that the owner cannot change. */
  source?: string;
}

export interface SharedMailboxTarget {
  email?: string;
  value?: string;
  name?: string;
  relationships?: readonly DelegateRelationship[];
  source?: string;
  sendMimeType?: SendMimeType;
}

export interface IntegratedApp {
  /** Microsoft Teams is "MICROSOFT_TEAMS". */
  app: { appCode: string; name?: string };
  availability: 'AVAILABLE' | 'DISABLED';
  connectionStatus: 'CONNECTED' | 'RECONNECT_REQUIRED' | 'NOT_CONNECTED';
}
