// The Help card: where to ask, and the diagnostics to paste into a bug report.
import { LINKS } from '../../../shared/addresses';
import type { PageBridge } from '../../ipc/page-bridge';
import { asking } from '../asking';
import { byId, h } from '../dom';

const HELP_LINES = [
  `Report bugs in the RL Veldane Discord (the link is on ${LINKS.discord.replace('https://', '')}), one post per bug in #bug-reports, with "Copy diagnostics" pasted in. Ask questions in #help.`,
  'Never share your data folder or your ballchasing key. Send a replay only if Support asks, privately.',
];

export function initHelpUi(bridge: PageBridge): void {
  byId('help-text').append(...HELP_LINES.map(line => h('p', 'small', line)));
  const status = byId('diagnostics-status');

  const opener = byId('copy-diagnostics');
  const box = byId('diagnostics-box');
  opener.addEventListener('click', async () => {
    status.textContent = '';
    try {
      byId('diagnostics-preview').textContent = await bridge.diagnosticsPreview();
    } catch {
      status.textContent = "Couldn't build the diagnostics.";
    }
    box.hidden = false;
    opener.ariaExpanded = 'true';
    // Nothing is copied before the button below the text is pressed.
    box.scrollIntoView({ block: 'nearest' });
  });

  byId('set-help').addEventListener('keydown', event => {
    if (event.key !== 'Escape' || box.hidden) return;
    box.hidden = true;
    opener.ariaExpanded = 'false';
    opener.focus();
  });

  asking(byId<HTMLButtonElement>('diagnostics-copy'), bridge.copyDiagnostics, {
    status,
    failed: "Couldn't copy.",
    told: copied => (copied ? 'Copied. Paste it in your #bug-reports post.' : "Couldn't copy."),
  });
}
