/*
 * Shows the document editor as an editable letter, a read-only one, an empty answer, a letter
 * selected as if by touch, and a very long text. Small helpers build the documents from blocks,
 * inlines and marks; one shared list of plugins tells the engine which nodes are void and how
 * nodes and marks are drawn. Each component creates its value once in state and hands it to a
 * Provider, whose Content renders it.
 */
import {
  createHistoryPlugin,
  createRenderNodePlugin,
  createSchemaPlugin,
  createVirtualizeManager,
  type EngineController,
  type Plugin,
} from 'quintel-ostrand/engine';
import { Block, Document, Inline, Mark, Selection, Text, Value } from 'quintel-ostrand/model';
import {
  Content,
  createMobilePlugin,
  Provider,
  showMobileMenu,
  updateMobileState,
  VoidBlockWrapper,
  VoidInlineWrapper,
} from 'quintel-ostrand/view';
import { useRef, useState } from 'react';
import styled from 'styled-components';
import { CorVaneButton } from '#web/components/index.ts';
import { Specimen, Specimens } from '../Specimen.tsx';

export const title = 'Document editor';

const Page = styled.div`
  box-sizing: border-box;
  width: 440px;
  max-width: 100%;
  padding: 12px 16px;
  border: 1px solid ${({ theme }) => theme.colorLineLight};
  border-radius: ${({ theme }) => theme.radiusSecondary};
  line-height: 22px;


  h2 {
    margin: 0 0 8px;
  }

  p {
    margin: 0 0 8px;
  }
`;

/**
 * The fixed height makes this element scroll, which LongText relies on when it names the scroll
 * container.
 */
const ScrollingPage = styled(Page)`
  height: 240px;
  overflow-y: auto;
`;

const Mention = styled.span`
  padding: 0 4px;
  border-radius: 4px;
  background: ${({ theme }) => theme.colorOverlayHover};
`;

const Rule = styled.hr`
  margin: 12px 0;
  border: 0;
  border-top: 1px solid ${({ theme }) => theme.colorLineLight};
`;

/**
 * Declares rule and mention as void, meaning their content is not edited as text. The same two
 * names must be used where nodes are created and where they are drawn.
 */
const formats: Plugin = {
  schema: createSchemaPlugin({
    blocks: { rule: { isVoid: true } },
    inlines: { mention: { isVoid: true } },
  }),
  // Draws bold and passes on other marks with next().
  renderMark: ({ mark, children }, _, next) =>
    mark.type === 'bold' ? <b>{children()}</b> : next(),
};

/**
 * Holds the drawing of each node type used in the documents below. Void nodes go through the
 * wrappers and show something other than their child text: a mention takes the name from its data,
 * a rule is just a line. A new node type needs an entry here.
 */
const blocks = createRenderNodePlugin({
  heading: [({ attributes, children }) => <h2 {...attributes}>{children()}</h2>],
  paragraph: [({ attributes, children }) => <p {...attributes}>{children()}</p>],
  mention: [
    ({ attributes, node }) => (
      <VoidInlineWrapper attributes={attributes}>
        <Mention>{'data' in node && String(node.data.name)}</Mention>
      </VoidInlineWrapper>
    ),
  ],
  rule: [
    ({ attributes, node }, controller) => (
      <VoidBlockWrapper attributes={attributes} node={node} controller={controller}>
        <Rule />
      </VoidBlockWrapper>
    ),
  ],
});

/**
 * Created once at module level, so every render passes the same list.
 */
const plugins = [createHistoryPlugin(), createMobilePlugin(), formats, blocks];

const bold = (text: string) => ({ text, marks: [Mark.create('bold')] });
/**
 * The visible name is kept in data, where the mention's renderer reads it; the child text only
 * completes the node.
 */
const mention = (name: string) =>
  Inline.create({ type: 'mention', data: { name }, nodes: [Text.create('')] });
const paragraph = (...nodes: (Text | Inline)[]) => Block.create({ type: 'paragraph', nodes });
const createValue = (nodes: Block[]) => Value.create({ document: Document.create({ nodes }) });

/**
 * The first paragraph's opening text has three leaves, with bold in the middle one, so they share
 * one key and one count of offsets. The last paragraphs bring in Japanese with a joined emoji, and
 * Hebrew, which runs from right to left.
 */
const createLetter = () =>
  createValue([
    Block.create({ type: 'heading', nodes: [Text.create('Visit to the new warehouse')] }),
    paragraph(
      Text.create({
        leaves: [
          { text: 'We meet at ' },
          bold('9:30'),
          { text: ' in front of the south gate and walk through the halls together. ' },
        ],
      }),
      mention('Ada Brennan'),
      Text.create(' brings the plans.'),
    ),
    Block.create({ type: 'rule', nodes: [Text.create('')] }),
    paragraph(Text.create('新しい倉庫の図面を添付します。👩‍🔧')),
    paragraph(Text.create('ניפגש ליד השער הדרומי')),
  ]);

/**
 * Numbers its paragraphs from 1 to 10,000. It is costly enough to be passed to useState as a
 * function, so that it does not run again on each render.
 */
const createLongText = () =>
  createValue(
    Array.from({ length: 10_000 }, (_, index) =>
      paragraph(
        Text.create(
          `${index + 1}. The goods were counted twice and put on the shelves of the second hall.`,
        ),
      ),
    ),
  );

/**
 * Empty means one paragraph with one text, not a document without blocks.
 */
const createEmpty = () => createValue([paragraph(Text.create(''))]);

function LongText() {
  const page = useRef<HTMLDivElement>(null);
  const [long] = useState(createLongText);
  // Content asks for its scroll container through a function, since the ref is null until the page
  // is mounted; until then the window is given.
  return (
    <ScrollingPage ref={page}>
      <Provider value={long} plugins={plugins} enableVirtualize={createVirtualizeManager}>
        <Content aria-label="Long text" getScrollableContainer={() => page.current ?? window} />
      </Provider>
    </ScrollingPage>
  );
}

/** Selects as a finger does, for those without a touch screen. */
function selectByTouch(controller: EngineController | undefined) {
  // Index 1 is the text after the heading's. In it 'We meet at ' takes 11 characters, so offsets
  // 11 to 38 select from 9:30 up to just before 'gate', across the end of the bold leaf. Rewording
  // that sentence calls for new offsets.
  const text = controller?.value.document.getTexts()[1];
  if (!controller || !text) return;
  const { key } = text;
  controller.setIsFocused(true);
  controller.command(
    'select',
    Selection.create({ anchor: { key, offset: 11 }, focus: { key, offset: 38 } }),
  );
  // Comes after the selection and before the menu, so that the menu is requested for a selection
  // already marked as touched.
  updateMobileState(controller, { isTouched: true });
  showMobileMenu(controller);
}

function TouchedText() {
  // A ref suffices, because the controller is read only on a click and its arrival needs no new
  // render.
  const controller = useRef<EngineController>(undefined);
  const [letter] = useState(createLetter);
  const setController = (created: EngineController) => {
    controller.current = created;
  };
  return (
    <Page>
      <Provider value={letter} plugins={plugins} controllerRef={setController}>
        <Content aria-label="Touched letter" />
      </Provider>
      <CorVaneButton onClick={() => selectByTouch(controller.current)}>
        Select with a finger
      </CorVaneButton>
    </Page>
  );
}

/**
 * The editor and the reader each build a letter of their own, so they do not start from the same
 * value.
 */
export function Section() {
  const [edited] = useState(createLetter);
  const [read] = useState(createLetter);
  const [empty] = useState(createEmpty);
  return (
    <Specimens title="Editor and reader">
      <Specimen label="Editor">
        <Page>
          <Provider value={edited} plugins={plugins}>
            <Content aria-label="Letter" />
          </Provider>
        </Page>
      </Specimen>
      <Specimen label="Reader">
        <Page>
          <Provider value={read} plugins={plugins} readOnly>
            <Content aria-label="Letter to read" />
          </Provider>
        </Page>
      </Specimen>
      <Specimen label="Empty">
        <Page>
          <Provider value={empty} plugins={plugins}>
            <Content aria-label="Answer" placeholder="Write an answer" />
          </Provider>
        </Page>
      </Specimen>
      <Specimen label="Touch screen">
        <TouchedText />
      </Specimen>
      <Specimen label="10,000 paragraphs">
        <LongText />
      </Specimen>
    </Specimens>
  );
}
