import { storage } from '../platform/storage.ts';
import { toldByHost } from '../platform/toldByHost.ts';

export type ThemeMode = 'dark' | 'light';

const dark = {
  bg: '#0b0f14',
  surface: '#1a2029',
  surfaceAlt: '#141a22',
  surfaceSunken: '#0e131a',
  border: '#243040',
  borderStrong: '#334155',
  text: '#e5e7eb',
  textMuted: '#94a3b8',
  textSubtle: '#64748b',
  textInverse: '#0b0f14',
  primary: '#f97316',
  primaryStrong: '#ea580c',
  primarySoft: 'rgba(249, 115, 22, 0.14)',
  primaryText: '#ffffff',
  success: '#22c55e',
  successSoft: 'rgba(34, 197, 94, 0.14)',
  danger: '#ef4444',
  dangerSoft: 'rgba(239, 68, 68, 0.14)',
  warning: '#f59e0b',
  warningSoft: 'rgba(245, 158, 11, 0.14)',
  statusBar: '#1e293b',
  overlay: 'rgba(0, 0, 0, 0.6)',
};

const light: typeof dark = {
  bg: '#f4f6f8',
  surface: '#ffffff',
  surfaceAlt: '#eef1f5',
  surfaceSunken: '#e7ebf0',
  border: '#d7dde6',
  borderStrong: '#b6c0cd',
  text: '#111827',
  textMuted: '#4b5563',
  textSubtle: '#6b7280',
  textInverse: '#ffffff',
  primary: '#f97316',
  primaryStrong: '#ea580c',
  primarySoft: 'rgba(249, 115, 22, 0.12)',
  primaryText: '#ffffff',
  success: '#16a34a',
  successSoft: 'rgba(22, 163, 74, 0.12)',
  danger: '#dc2626',
  dangerSoft: 'rgba(220, 38, 38, 0.10)',
  warning: '#b45309',
  warningSoft: 'rgba(245, 158, 11, 0.16)',
  statusBar: '#1e293b',
  overlay: 'rgba(15, 23, 42, 0.45)',
};

/** The colours of the register. Only its values ever change, and only before the main part is loaded. */
export const colors = { ...dark };

export const spacing = { xs: 4, sm: 8, md: 12, lg: 16, xl: 20, xxl: 24, xxxl: 32 };
export const radius = { sm: 8, md: 12, lg: 16, xl: 20, pill: 999 };
export const fontSize = { xs: 12, sm: 13, md: 15, lg: 18, xl: 22, xxl: 28, display: 34 };
export const fontWeight = { regular: '400', medium: '500', semibold: '600', bold: '700' };

export const theme = { colors, spacing, radius, fontSize, fontWeight };

export const THEME_MODE_KEY = 'pos_theme_mode';

let current: ThemeMode = 'dark';

/** The chosen mode; after `setThemeMode` the colours follow at the next start. */
export const getThemeMode = (): ThemeMode => current;

/** Fills `colors` and the custom properties of the page. */
export function applyThemeMode(mode: ThemeMode): void {
  current = mode;
  Object.assign(colors, mode === 'light' ? light : dark);
  if (typeof document !== 'undefined') paintTheme(document.documentElement, mode);
}

/** Gives an element and all within it the colours of a mode, as custom properties such as `--color-surface-alt`. */
export function paintTheme(element: HTMLElement, mode: ThemeMode): void {
  const write = (prefix: string, values: Record<string, string | number>) => {
    for (const [name, value] of Object.entries(values))
      element.style.setProperty(
        `--${prefix}-${name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}`,
        typeof value === 'number' ? `${value}px` : value,
      );
  };
  element.dataset.theme = mode;
  write('color', mode === 'light' ? light : dark);
  write('space', spacing);
  write('radius', radius);
  write('font-size', fontSize);
  write('font-weight', fontWeight);
}

/** Applies the stored mode; the dark one stays without it. */
export async function loadStoredThemeMode(): Promise<ThemeMode> {
  const stored = toldByHost ? toldByHost.themeMode : await storage.get(THEME_MODE_KEY).catch(() => null);
  if (stored === 'light') applyThemeMode('light');
  return current;
}

/** Stores the mode for the next start; rejects when it could not be stored. */
export async function setThemeMode(mode: ThemeMode): Promise<void> {
  await storage.set(THEME_MODE_KEY, mode);
  current = mode;
}
