import { expect, test } from 'vitest';
import { stopServices } from './launch';

test('every running service stops, those that others report to last', () => {
  const stopped: string[] = [];
  const errors: string[] = [];
  const service = (name: string) => ({ stop: () => void stopped.push(name) });
  const broken = {
    stop() {
      throw new Error('port in use');
    },
  };
  stopServices(
    {
      analysis: service('analysis'),
      uploader: service('uploader'),
      recorder: broken,
      gameMonitor: service('monitor'),
    },
    message => void errors.push(message),
  );
  expect(stopped).toEqual(['monitor', 'uploader', 'analysis']);
  expect(errors).toEqual([expect.stringMatching(/^Couldn't stop recorder: Error: port in use/)]);
});
