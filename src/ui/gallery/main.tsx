import { createRoot } from 'react-dom/client';
import { applyThemeMode } from '../theme.ts';
import '../tokens.css';
import { DialogSample } from './DialogSample.tsx';
import { Gallery } from './Gallery.tsx';

// ?dialog=Sheet&theme=light shows one dialog alone: the gallery frames these, since a page has one topmost dialog.
// ?dialogs=none leaves the frames out.
const query = new URLSearchParams(location.search);
applyThemeMode(query.get('theme') === 'light' ? 'light' : 'dark');
const sample = query.get('dialog');
const root = document.getElementById('VelnoraPOS');
if (root)
  createRoot(root).render(
    sample ? <DialogSample name={sample} /> : <Gallery dialogs={query.get('dialogs') !== 'none'} />,
  );
