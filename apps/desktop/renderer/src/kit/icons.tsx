/** The page's pictograms, named by their role. Lines only, in the colour of the text beside them. */
import {
  Activity,
  AudioLines,
  Bell,
  Blocks,
  BookOpen,
  Brain,
  Building2,
  ChevronDown,
  ChevronLeft,
  ChevronRight,
  ChevronUp,
  CircleCheck,
  Clock,
  Cloud,
  Coffee,
  Download,
  Droplet,
  ExternalLink,
  Eye,
  FileDown,
  Flame,
  FolderDown,
  FolderSync,
  GitBranch,
  GitFork,
  Globe,
  Heart,
  History,
  KeyRound,
  Laptop,
  Layers,
  LayoutDashboard,
  LayoutGrid,
  LocateFixed,
  LogOut,
  type LucideIcon,
  MessageSquare,
  Mic,
  Pause,
  PawPrint,
  Pencil,
  Play,
  Plug,
  Plus,
  Puzzle,
  RefreshCw,
  Save,
  Server,
  Settings,
  Shield,
  ShieldAlert,
  ShieldCheck,
  SlidersHorizontal,
  Sparkle,
  Sparkles,
  SquarePlus,
  Star,
  Trash2,
  TriangleAlert,
  Users,
  Volume2,
  X,
  Zap,
} from 'lucide-react';

export type IconProps = { className?: string; size?: number };
export type Icon = (props: IconProps) => React.ReactNode;

const icon =
  (Drawing: LucideIcon, ownClass = '', strokeWidth = 2.5): Icon =>
  ({ className = ownClass, size = 16 }) => (
    <Drawing className={className} size={size} strokeWidth={strokeWidth} aria-hidden />
  );

// In buttons
export const ImportFileIcon = icon(FileDown, 'btn-icon');
export const InstallIcon = icon(Download, 'btn-icon');
export const LoadFolderIcon = icon(FolderDown, 'btn-icon');
export const RefreshFolderIcon = icon(FolderSync, 'btn-icon');
export const RemoveIcon = icon(Trash2, 'btn-icon icon-remove');
export const StarIcon = icon(Star, 'btn-icon');
export const RefreshArrowsIcon = icon(RefreshCw, 'btn-icon icon-refresh');
export const EyeIcon = icon(Eye, 'btn-icon');
export const ClearIcon = icon(X, 'btn-icon');
export const PreviousPageIcon = icon(ChevronLeft, 'btn-icon');
export const NextPageIcon = icon(ChevronRight, 'btn-icon');
export const WaveformIcon = icon(AudioLines, '', 2);
export const PlusIcon = icon(Plus, 'btn-icon');
export const EditIcon = icon(Pencil, 'btn-icon');
export const UpIcon = icon(ChevronUp, 'btn-icon');
export const DownIcon = icon(ChevronDown, 'btn-icon');
export const SlidersIcon = icon(SlidersHorizontal, 'btn-icon');
export const GearIcon = icon(Settings, 'btn-icon');
export const SaveIcon = icon(Save, 'btn-icon');
export const SquarePlusIcon = icon(SquarePlus, 'btn-icon');
export const SparklesIcon = icon(Sparkles, '', 2);
export const ExternalLinkIcon = () => <ExternalLink size={14} strokeWidth={2.5} aria-hidden />;

// On the gallery's filters
export const AllFilterIcon = icon(LayoutGrid, 'filter-icon');
export const InstalledFilterIcon = icon(CircleCheck, 'filter-icon');
export const FeaturedFilterIcon = icon(Flame, 'filter-icon');
export const OriginalsFilterIcon = icon(Sparkle, 'filter-icon');
export const CodexFilterIcon = icon(BookOpen, 'filter-icon');

// On the dashboard
export const SpeechBubbleIcon = icon(MessageSquare);
export const HeartIcon = icon(Heart);
export const PlainStarIcon = icon(Star);
export const ActivityIcon = icon(Activity);
export const ZapIcon = icon(Zap);
export const PetsCountIcon = icon(PawPrint);
export const LayersIcon = icon(Layers);
export const ShieldIcon = icon(Shield);

// In panels
export const DisclosureChevronIcon = icon(ChevronRight, 'disclosure-sign');

// On the integrations
export const FallbackIntegrationIcon: Icon = ({ className = 'emblem sign' }) => (
  <Layers className={className} size={24} strokeWidth={2.5} aria-hidden />
);

// On the plugins
export const BellIcon = icon(Bell);
export const ClockIcon = icon(Clock);
export const CupIcon = icon(Coffee);
export const DropletIcon = icon(Droplet);
export const FocusIcon = icon(LocateFixed);
export const RepositoryIcon = icon(GitBranch);

// On the models
export const BrainIcon = icon(Brain, '', 2);
export const MicIcon = icon(Mic, '', 2);
export const SpeakerIcon = icon(Volume2, '', 2);
export const CloudIcon = icon(Cloud, '', 2);
export const ServerIcon = icon(Server, '', 2);
export const KeyIcon = icon(KeyRound, 'btn-icon');
export const CredentialOkIcon = icon(ShieldCheck);
export const WarningShieldIcon = icon(ShieldAlert);

// On the teams
export const BuildingIcon = icon(Building2, '', 2);
export const LaptopIcon = icon(Laptop, '', 2);
export const GlobeIcon = icon(Globe, '', 2);
export const LeaveIcon = icon(LogOut, 'btn-icon');
export const ApproveIcon = icon(ShieldCheck, 'btn-icon');
export const WarningIcon = icon(TriangleAlert, '', 2);
export const CheckInIcon = icon(CircleCheck, '', 2);
export const PauseIcon = icon(Pause, 'btn-icon');
export const PlayIcon = icon(Play, 'btn-icon');

// In the navigation
export const AssistantNavIcon = icon(Brain, 'nav-icon', 2);
export const DashboardNavIcon = icon(LayoutDashboard, 'nav-icon', 2);
export const PetsNavIcon = icon(PawPrint, 'nav-icon', 2);
export const PluginsNavIcon = icon(Puzzle, 'nav-icon', 2);
export const IntegrationsNavIcon = icon(Plug, 'nav-icon', 2);
export const TeamsNavIcon = icon(Users, 'nav-icon', 2);
export const GeneralNavIcon = icon(SlidersHorizontal, 'nav-icon', 2);
export const ChatNavIcon = icon(Mic, 'nav-icon', 2);
export const PersonalityNavIcon = icon(MessageSquare, 'nav-icon', 2);
export const ArchiveNavIcon = icon(History, 'nav-icon', 2);
export const ProvidersNavIcon = icon(Server, 'nav-icon', 2);
export const VisitsNavIcon = icon(GitFork, 'nav-icon', 2);
export const RemoteNavIcon = icon(KeyRound, 'nav-icon', 2);
export const PluginPlatformNavIcon = icon(Blocks, 'nav-icon', 2);
export const ReactionsNavIcon = icon(PawPrint, 'nav-icon nav-icon-filled', 2);
