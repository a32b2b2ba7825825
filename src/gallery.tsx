import { createRoot } from 'react-dom/client';
import { ReceiptPreviewSample } from './printing/preview/ReceiptPreviewSample.tsx';
import { DialogSample } from './ui/gallery/DialogSample.tsx';
import { Gallery } from './ui/gallery/Gallery.tsx';
import { Sample } from './ui/gallery/Sample.tsx';
import { applyThemeMode } from './ui/theme.ts';
import './ui/tokens.css';

// ?dialog=Sheet&theme=light shows one dialog alone: the gallery frames these, since a page has one topmost dialog.
// ?dialogs=none leaves the frames out.
const query = new URLSearchParams(location.search);
applyThemeMode(query.get('theme') === 'light' ? 'light' : 'dark');
const sample = query.get('dialog');
/** What other rooms show before a screen has a place for it. */
const more = (
  <Sample name="ReceiptPreview">
    <ReceiptPreviewSample />
  </Sample>
);
const root = document.getElementById('VelnoraPOS');
if (root)
  createRoot(root).render(
    sample ? <DialogSample name={sample} /> : <Gallery dialogs={query.get('dialogs') !== 'none'} more={more} />,
  );
