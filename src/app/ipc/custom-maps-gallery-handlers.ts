// Shows the Custom maps page one made-up state after another, in a test launch.
import { customMapsSamples } from '../custom-maps/gallery';
import type { CustomMapRequests, CustomMapTestRequests, HandlerTable } from './channels';

export function createCustomMapsGalleryHandlers(): HandlerTable<
  Pick<CustomMapRequests, 'custom-maps:status'> & CustomMapTestRequests
> {
  const samples = customMapsSamples();
  let shown = -1;
  return {
    'custom-maps:status': () => {
      const { name, status } = samples[Math.max(shown, 0)];
      return { ...status, gallery: shown < 0 ? 'ready' : name };
    },
    'custom-maps:test-sample': () => {
      shown = (shown + 1) % samples.length;
      const sample = samples[shown];
      return { ...sample, status: { ...sample.status, gallery: sample.name } };
    },
  };
}
