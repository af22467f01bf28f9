// The routes for the lab's settings, its logo, and the progress of its checklist "Getting ready".
import {
  type Image,
  labLogoRequestSchema,
  type SettingsRequest,
  type SettingsResponse,
  settingsRequestSchema,
} from '@orvane/contracts';
import { PERMISSION_SETS } from '@orvane/domain';
import { findChangedFields } from '../audit.ts';
import { checkPicture } from '../pictures.ts';
import { type Ask, get, noInput, put, type Route } from '../routes.ts';

const { settings } = PERMISSION_SETS;

export const settingsRoutes: Route[] = [
  get('/settings', settings, noInput, ({ lab }) => lab.setup.settings),
  put('/settings', settings, settingsRequestSchema, saveSettings),
  put('/settings/logo', settings, labLogoRequestSchema, (ask, { image }) => setLogo(ask, image)),
];

function saveSettings({ lab, change }: Ask, sent: SettingsRequest): SettingsResponse {
  const before = lab.setup.settings;
  const settings = { ...before, ...sent };
  change({ action: 'lab-settings.saved', targetId: lab.id, ...findChangedFields(before, settings) }, { settings });
  return settings;
}

function setLogo({ lab, change }: Ask, image: Image | null): SettingsResponse {
  const before = lab.setup.settings;
  const settings = { ...before, logo: image && checkPicture(image) };
  // The audit log contains only the type of the picture, since the picture itself would be unreadable there.
  const [was, is] = [before.logo, settings.logo].map(logo => ({ logo: logo?.type ?? null }));
  change({ action: 'lab-logo.changed', targetId: lab.id, before: was, after: is }, { settings });
  return settings;
}
