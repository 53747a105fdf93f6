import { type ComposeAttachment, MailAttachmentType } from 'corvane-core-sdk';
import { bigAttachmentBlockClass } from 'corvane-utils/dom';
import { useCallback, useEffect, useRef, useState } from 'react';
import type { ComposeEditorHandle } from '#web/modules/editor/index.ts';

const scopeAttribute = 'data-compose-attachment-display';

function getLinkSelectors(
  attachments: readonly ComposeAttachment[],
  removedLinks: readonly string[],
): string {
  const urls = attachments.flatMap(({ payload }) =>
    payload?.type === MailAttachmentType.ForwardedBigAttachment ? payload.downloadUrl || [] : [],
  );
  return [...new Set([...urls, ...removedLinks])]
    .map((url) => `[href="${CSS.escape(url)}"]`)
    .join(',');
}

function hideListedLinks(root: HTMLElement, scope: string, selectors: string) {
  const style = root.ownerDocument.createElement('style');
  style.textContent = `[${scopeAttribute}="${scope}"] .${bigAttachmentBlockClass}:has(a[href]):not(:has(a[href]:not(${selectors}))) { display: none !important; }`;
  root.setAttribute(scopeAttribute, scope);
  root.ownerDocument.head.append(style);
  return () => {
    style.remove();
    root.removeAttribute(scopeAttribute);
  };
}

/**
 * Holds the editor's handle, and hides the body's link blocks that only repeat listed attachments or
 * have `removedLinks`, without which the mail is sent. `setEditorRef` keeps its identity.
 */
export function useComposeBigAttachmentDisplay(
  attachments: readonly ComposeAttachment[],
  removedLinks: readonly string[],
  enabled: boolean,
) {
  const editorRef = useRef<ComposeEditorHandle>(null);
  const [scope] = useState(() => `attachment-display-${crypto.randomUUID()}`);
  const selectors = enabled ? getLinkSelectors(attachments, removedLinks) : '';
  const rule = useRef<{ selectors: string; remove?: () => void }>({ selectors: '' }).current;

  const refresh = useCallback(() => {
    rule.remove?.();
    const root = rule.selectors ? editorRef.current?.getRoot?.() : undefined;
    rule.remove = root && hideListedLinks(root, scope, rule.selectors);
  }, [rule, scope]);

  const setEditorRef = useCallback(
    (handle: ComposeEditorHandle | null) => {
      editorRef.current = handle;
      refresh();
      // The root exists only once the editor's own effects have run.
      if (handle && !rule.remove) requestAnimationFrame(refresh);
    },
    [refresh, rule],
  );

  useEffect(() => {
    rule.selectors = selectors;
    refresh();
    return () => {
      rule.selectors = '';
      refresh();
    };
  }, [rule, selectors, refresh]);

  return { editorRef, setEditorRef };
}
