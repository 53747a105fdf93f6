/*
 * Runs the classic editor, which builds its own DOM, inside a React component. React renders only
 * the empty frame; an effect creates the editor in a node of its own, fills it, watches its size
 * and tears it down again.
 */
import { useEffect, useRef } from 'react';
import styled from 'styled-components';
import 'webmail-ravelin';
import { allPlugins, defaultToolbar, RavelinEditor, ToolbarManager } from 'webmail-ravelin/editor';

export const title = 'Classic editor';

const Frame = styled.div`
  width: 100%;
  border-radius: ${({ theme }) => theme.radiusPrimary};
  background: ${({ theme }) => theme.colorBackgroundContainer};

  iframe {
    width: 100%;
    height: 360px;
    border: 0;
  }
`;

const cellStyle = 'border: 1px solid #666; padding: 3px 8px; width: 120px';

const content = `
  <div>Dear Mr Whitfield,</div>
  <div>thank you for the <b>offer</b>. See <a href="https://example.com/terms">our terms</a>.</div>
  <ul><li>delivery</li><li>payment</li></ul>
  <table style="border-collapse: collapse">
    <tr><td style="${cellStyle}">North</td><td style="${cellStyle}">120</td></tr>
    <tr><td style="${cellStyle}">South</td><td style="${cellStyle}">98</td></tr>
  </table>
  <div><br></div>
`;

export function Section() {
  const frame = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!frame.current) return;
    // A fresh node for each run: StrictMode mounts, cleans up and mounts again in development, and
    // React never manages this node.
    const node = document.createElement('div');
    frame.current.append(node);
    const editor = new RavelinEditor({
      cfg_dom_node: node,
      cfg_frame_title: 'Message body',
      cfg_remove_on_dispose: 1,
      cfg_plugins: allPlugins,
      cfg_toolbar: defaultToolbar,
      cfg_toolbar_manager_type: ToolbarManager,
    });
    editor.setContent(content);
    // Has the toolbar's buttons collected again whenever the node changes size.
    const observer = new ResizeObserver(() => editor.collectButtons());
    observer.observe(node);
    return () => {
      // Disconnects first, so that no resize reaches a disposed editor.
      observer.disconnect();
      editor.dispose();
    };
  }, []);
  return <Frame ref={frame} />;
}
