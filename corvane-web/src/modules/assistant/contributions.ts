import type { Contribution } from '#web/service/contributions/index.ts';

export const assistantContributions: readonly Contribution[] = [];
