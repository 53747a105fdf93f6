import type { ExtensionFeatures } from './extensionFeatures.ts';
import type { AssistantFeatures } from './useAssistantFeatures.ts';
import type { ComposeFeatures } from './useComposeFeatures.ts';
import type { MailFeatures } from './useMailFeatures.ts';
import type { PeopleAndCalendarFeatures } from './usePeopleAndCalendarFeatures.ts';
import type { SecurityFeatures } from './useSecurityFeatures.ts';
import type { SettingsFeatures } from './useSettingsFeatures.ts';
import type { ShellFeatures } from './useShellFeatures.ts';

/**
 * What the account's service and the host allow and supply. An absent switch is off; an absent
 * operation is not offered.
 */
export interface FeatureSet
  extends ShellFeatures,
    MailFeatures,
    AssistantFeatures,
    ComposeFeatures,
    ExtensionFeatures,
    SettingsFeatures,
    SecurityFeatures,
    PeopleAndCalendarFeatures {}
