import './tokens.css';
import './base.css';
import './kit.css';
import './cards.css';
import './sections.css';
import './detail-dialog.css';
