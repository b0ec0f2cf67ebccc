/*
 * Checks that a tab bound to a login accepts its own changes of it but refuses to send after a
 * foreign one.
 */
import { expect, it, vi } from 'vitest';
import { createFakePhone } from '../fake/fakePlatform';
import { bindToLogin } from './tabLogin';

it('sends nothing once another tab has changed the login, and takes its own changes for its own', async () => {
  const phone = createFakePhone();
  const shared = phone.platform.storage;
  shared.set('token', 'one');
  const startAnew = vi.fn();
  const tab = bindToLogin(phone.platform, 'token', startAnew);
  phone.answer('/note/create', {});
  const send = () => void tab.http.request({ url: '/api/note/create', method: 'POST' });

  send();
  tab.storage.set('token', 'two');
  send();
  tab.storage.clear();
  send();
  expect([phone.asked('/note/create').length, startAnew.mock.calls.length]).toEqual([3, 0]);

  // Written past the tab's own storage, as another tab would: the fourth request is held back, so
  // the count stays 3 and the restart is called once.
  shared.set('token', 'three');
  send();
  expect([phone.asked('/note/create').length, startAnew.mock.calls.length]).toEqual([3, 1]);
});
