export * from './buildAvatarUrl.ts';
export * from './readDataUrl.ts';
export * from './resolveAccountDomainConfigResources.ts';
