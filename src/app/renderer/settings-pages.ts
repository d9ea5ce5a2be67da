// Sets up the settings pages. What they show of uploads and replay folders comes from one state.
import type { UploaderState } from '../../uploader/uploader-state';
import { initDiscordUi } from './account/account';
import { initAboutUi } from './app-data/about';
import { initActivityList } from './app-data/activity';
import { initAnalysisSetting } from './app-data/analysis';
import { initHelpUi } from './app-data/help';
import { initStartupSetting } from './app-data/startup';
import { initUpdatesUi } from './app-data/updates';
import { initVersionUi } from './app-data/version-notice';
import { initYourDataUi } from './app-data/your-data';
import { initFolderSetting } from './game/folder';
import { initGameUi } from './game/game';
import { initRecordingSetting } from './game/recording';
import { latest } from './latest';
import { initOverlayUi } from './overlay/overlay';
import { initReplayBanner } from './overlay/replay-banner';
import type { AnalysisFrame } from './shell/analysis-page';
import { initUploadsUi } from './uploads/uploads';
import { initWhatsNew } from './whats-new/whats-new';

export function initSettingsPages(frame: AnalysisFrame): void {
  const { bridge } = frame;
  initGameUi(frame);
  initAnalysisSetting(frame);
  initYourDataUi(bridge);

  const draws = [
    initUploadsUi(bridge),
    initFolderSetting(bridge),
    initRecordingSetting(bridge),
    initStartupSetting(bridge),
    initActivityList(),
  ];
  const uploader = latest<UploaderState>(state => {
    for (const draw of draws) draw(state);
  });
  bridge.onState(uploader.take);
  void uploader.ask(bridge.getState).catch(() => {});
  initDiscordUi(bridge);
  initOverlayUi(bridge);
  initReplayBanner(bridge);
  initAboutUi(bridge);
  initHelpUi(bridge);
  initVersionUi(bridge);
  initUpdatesUi(bridge);
  void initWhatsNew(bridge);
}
