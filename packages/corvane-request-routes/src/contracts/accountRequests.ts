/** The account itself: its configuration, notices and connected applications. */
export interface AccountRequests {
  AccountAcceptSelfServiceDelegate(parameters: {
    ownerEmail: string;
    memberEmail: string;
  }): unknown;
  Features(parameters: { client: 'web' }): {
    features?: { featureKey: string; featureValue: string }[];
  };
  GetLocationByIp(parameters: { ip: string }): unknown;
  GetOrganizationSettings(parameters: { $select: string }): OrganizationSettings;
  GetSsoTicket(parameters: { appId: string }): { ssoTicket: string };
  GetVipCustomerServiceId(parameters: Record<string, never>): { token: string };
  GrayConfig(parameters: { client: 'web' }): GrayConfigResponse;
  ReportUserBehavior(parameters: Readonly<Record<string, unknown>>): unknown;
  TranslatorDetectLanguage(parameters: { text: string }): { language?: string };
  TranslatorListLanguages(parameters: Record<string, never>): {
    languages?: { language: string; name: string }[];
  };
  TranslatorTranslate(parameters: {
    body: string;
    isHtml: boolean;
    sourceLanguage: string;
    targetLanguage: string;
  }): { translatedBody: string };
}

/** What the service has switched on for some accounts only. */
export interface GrayConfigResponse {
  grayItems?: { grayKey: string; grayValue?: string }[];
}

export interface OrganizationSettings {
  showAliasesInContactSearch?: boolean;
}
