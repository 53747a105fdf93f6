export * from './detailIdPath.ts';
export * from './mailAuditDetailTabConfig.ts';
export * from './mailAuditTabConfig.ts';
export * from './mailTabConfig.ts';
export * from './navDataPath.ts';
export * from './standaloneMailTabConfig.ts';
