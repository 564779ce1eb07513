/** What went wrong stays; what went well floats by. */
export const Banners = ({ error, success = '' }: { error: string; success?: string }) => (
  <>
    {error && (
      <p className="banner banner-error" role="alert">
        {error}
      </p>
    )}
    <div className="toast-place" role="status">
      {success && <p className="banner banner-success">{success}</p>}
    </div>
  </>
);
