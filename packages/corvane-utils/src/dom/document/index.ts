export * from './blobToDataUrl.ts';
export * from './createExtraScopeStylisPlugin.ts';
export * from './findFollowingElement.ts';
export * from './imgToDataUrl.ts';
export * from './keepAutoScrollToStayVisible.ts';
export * from './monitorElementDraggingOver.ts';
export * from './observeMatchMedia.ts';
export * from './waitForElementToBeInDocument.ts';
