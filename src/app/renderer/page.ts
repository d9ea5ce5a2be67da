// The main window's page. Each part of it is set up once, in this order; a part whose elements are missing
// stops the start with an error that names the element.
import { initAboutUi } from './app-data/about/about';
import { initHelpUi } from './app-data/help/help';
import { initYourDataUi } from './app-data/your-data/your-data';
import { createCoachingPage } from './coaching/coaching';
import { initAnalysisFrame } from './shell/analysis-frame';
import { initTabs } from './shell/navigation';
import { initReturnUi } from './shell/return-ui';
import { initShortcuts } from './shell/shortcuts';

function start(): void {
  const bridge = window.velbridge;
  initTabs('coaching');
  initReturnUi();
  initAnalysisFrame(bridge, frame => ({ coaching: createCoachingPage(frame) }));
  initShortcuts();
  initYourDataUi(bridge);
  initAboutUi(bridge);
  initHelpUi(bridge);
}

start();
