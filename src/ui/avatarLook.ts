const COLOURS = ['#EF4444', '#F59E0B', '#10B981', '#3B82F6', '#8B5CF6', '#EC4899', '#14B8A6', '#F97316'];

/** The first characters of the first two words. */
export const initials = (name: string): string =>
  name
    .trim()
    .split(/\s+/)
    .slice(0, 2)
    .map((word) => [...word][0] ?? '')
    .join('')
    .toUpperCase() || '?';

/** One of eight, always the same for a name. */
export const avatarColour = (name: string): string => COLOURS[(name.charCodeAt(0) || 0) % 8] as string;
