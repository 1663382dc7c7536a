/*
 * Lays a picture over a darkened window; it is open for as long as it is rendered, so the parent
 * closes it by no longer rendering it.
 */
import { Dialog } from '@/ui/kit';

interface Props {
  imageUrl: string;
  onClose: () => void;
}

const DARK = { overlay: { backgroundColor: 'rgb(0 0 0 / 70%)' } };

/** A picture as large as the window allows. */
export const ImagePreviewOverlay = ({ imageUrl, onClose }: Props) => (
  <Dialog isOpen width="fit-content" style={DARK} onClose={onClose} onRequestClose={onClose}>
    <img className="h-[80vh] max-w-[85vw] bg-white object-contain" src={imageUrl} alt="Large preview" />
  </Dialog>
);
