/*
 * Shows the column layout with edges that can be dragged, and below it the cover image of each
 * theme id in the two groups. The layout gets both widths as props and reports changes through
 * callbacks, so Section holds them in state.
 */
import { useState } from 'react';
import {
  CollapsedNavigationWidth,
  MinNavigationWidth,
  ModuleLayout,
  NavigationCollapseTriggerWidth,
} from '#web/layout/index.ts';
import { getThemeCoverSrc, ThemeIdGroupOne, ThemeIdGroupTwo } from '#web/service/theme/themes.ts';
import { Specimen, Specimens } from '../Specimen.tsx';

export const title = 'Layout and themes';

/**
 * The limits are the layout module's own constants, so the specimen follows when those change.
 */
const collapseDrag = {
  minExpandedWidth: MinNavigationWidth,
  collapseAt: NavigationCollapseTriggerWidth,
  collapsedWidth: CollapsedNavigationWidth,
  exitDragOnCollapse: false,
};

/**
 * The padding sits inside the column content and leaves the column widths themselves untouched.
 */
const Label = ({ text }: { text: string }) => <div style={{ padding: 16 }}>{text}</div>;

export function Section() {
  // Starts at the smallest expanded width. Dragging reports new widths to the setter, and the
  // collapse callback sets CollapsedNavigationWidth; without these updates the column would keep
  // its old width.
  const [navigationWidth, setNavigationWidth] = useState(MinNavigationWidth);
  const [listWidth, setListWidth] = useState(360);
  return (
    <>
      <Specimens title="Columns">
        <Specimen label="drag the edges">
          <div style={{ width: 960, height: 200 }}>
            <ModuleLayout
              navigation={<Label text="Nav" />}
              list={<Label text="List" />}
              detail={<Label text="Detail" />}
              navigationWidth={navigationWidth}
              navigationCollapseDrag={collapseDrag}
              onNavigationWidthChange={setNavigationWidth}
              onNavigationCollapsedChange={() => setNavigationWidth(CollapsedNavigationWidth)}
              listWidth={listWidth}
              onListWidthChange={setListWidth}
            />
          </div>
        </Specimen>
      </Specimens>
      <Specimens title="Theme covers">
        {[...ThemeIdGroupOne, ...ThemeIdGroupTwo].map((id) => (
          <Specimen key={id} label={id}>
            <img alt="" src={getThemeCoverSrc(id)} width={160} height={100} />
          </Specimen>
        ))}
      </Specimens>
    </>
  );
}
