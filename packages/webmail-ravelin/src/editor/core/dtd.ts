/** Tag names, in upper and in lower case. */
export type TagSet = Readonly<Partial<Record<string, 1>>>;

function tags(names: string): TagSet {
  const set: Record<string, 1> = {};
  for (const name of names.split(' ')) {
    set[name] = 1;
    set[name.toUpperCase()] = 1;
  }
  return set;
}

const inline =
  'a abbr acronym audio b bdi bdo big br button canvas cite code data del dfn em embed font i iframe img input ins kbd label map mark meter noscript object output picture progress q ruby s samp select small span strike strong sub sup svg textarea time tt u var video wbr';

const block =
  'address article aside blockquote body caption center col colgroup dd details dialog dir div dl dt fieldset figcaption figure footer form h1 h2 h3 h4 h5 h6 header hgroup hr html li main menu nav ol p pre section summary table tbody td tfoot th thead tr ul';

const flow = `${inline} address article aside blockquote center details dialog dir div dl fieldset figure footer form h1 h2 h3 h4 h5 h6 header hgroup hr main menu nav ol p pre section table ul style`;

const flowTags = tags(flow);
const inlineTags = tags(inline);
const nothing: TagSet = {};

const rawText = 'script style';

/** What elements may hold, by the tag name of the outer element. */
const content: Record<string, TagSet> = {};
for (const name of flow.split(' ')) content[name] = inlineTags;
for (const name of 'address article aside blockquote body button center dd details dialog dir div fieldset figcaption figure footer form header li main nav section td th'.split(
  ' ',
)) {
  content[name] = flowTags;
}
for (const name of `br col embed hr img input wbr textarea ${rawText}`.split(' ')) {
  content[name] = nothing;
}
Object.assign(content, {
  a: tags(inline.replace(/^a /, '')),
  caption: flowTags,
  colgroup: tags('col'),
  dl: tags('dt dd'),
  dt: inlineTags,
  menu: tags('li'),
  ol: tags('li ol ul'),
  table: tags('caption colgroup thead tbody tfoot tr'),
  tbody: tags('tr'),
  tfoot: tags('tr'),
  thead: tags('tr'),
  tr: tags('td th'),
  ul: tags('li ol ul'),
  select: tags('option optgroup'),
});

const named = {
  /** Their content is raw text. */
  $cdata: tags(rawText),
  $inline: inlineTags,
  $block: tags(block),
  /** Content, even without text. */
  $isNotEmpty: tags(
    'table ul ol dl iframe area base col hr img embed input textarea button link meta param video audio canvas svg object',
  ),
  /** Inline elements that go when they are empty. */
  $removeEmpty: tags(
    'a abbr acronym b bdo big cite code del dfn em font i ins kbd label q s samp small span strike strong sub sup tt u var',
  ),
};

const upperCase = Object.fromEntries(
  Object.entries(content).map(([name, set]) => [name.toUpperCase(), set]),
);

/** `dtd.div.span` is set when a `div` may hold a `span`. */
export const dtd: typeof named & Partial<Record<string, TagSet>> = {
  ...upperCase,
  ...content,
  ...named,
};
