export * from './checkServerAbility.ts';
export * from './serverVersionAbilityConfig.ts';
