/** The user's decision on the privacy policy. */
export interface PrivacyPolicyContract {
  methods: {
    acceptPrivacyPolicy(): void;
    declinePrivacyPolicy(): void;
  };
  events: Record<never, never>;
}
