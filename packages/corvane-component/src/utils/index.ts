export * from './focusContainer.ts';
export * from './keepKey.ts';
export * from './refuseFirstClicks.ts';
export * from './sseRequest.ts';
export * from './startDomImageSrcReplacer.ts';
export * from './strictShouldHandleMouseEvent.ts';
