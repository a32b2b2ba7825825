import { createRoot } from 'react-dom/client';
import { applyThemeMode } from '../../app/theme.ts';
import { setClock } from '../../platform/clock.ts';
import '../tokens.css';
import { DialogSample } from './DialogSample.tsx';
import { Gallery } from './Gallery.tsx';

// ?dialog=form&theme=light shows one dialog alone: the gallery frames these, since a page has one topmost dialog.
const query = new URLSearchParams(location.search);
applyThemeMode(query.get('theme') === 'light' ? 'light' : 'dark');
const sample = query.get('dialog');
if (sample) setClock({ now: Date.now, random: Math.random, after: () => () => {} }); // toasts stay
const root = document.getElementById('VelnoraPOS');
if (root) createRoot(root).render(sample ? <DialogSample name={sample} /> : <Gallery />);
